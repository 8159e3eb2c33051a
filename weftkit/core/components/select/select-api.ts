/** What a select does: it opens and closes its list, searches in it and takes a value from it. */
import { createAlignedAnchor } from '#weftkit/core/components/select/aligned-anchor.ts';
import { createSelectKeyboard } from '#weftkit/core/components/select/select-keyboard.ts';
import { isDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { createChange } from '#weftkit/core/foundation/kernel/change.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';
import type { OptionValues } from '#weftkit/core/foundation/kernel/kinds.ts';
import { modalityOf, trackModality } from '#weftkit/core/foundation/kernel/modality.ts';
import { revealInList } from '#weftkit/core/foundation/lists/engine/reveal-in-list.ts';
import {
  createListPopup,
  type ListPopupState,
  listPopupOptions,
  listPopupState,
  syncListPopup,
} from '#weftkit/core/foundation/lists/listbox-popup/list-popup.ts';
import { opensIntoList } from '#weftkit/core/foundation/lists/parts/field-focus.ts';
import { composedClosest } from '#weftkit/core/foundation/platform/composed.ts';
import { focusPressedField } from '#weftkit/core/foundation/popups/focus/pressed-field.ts';
import { openerOf } from '#weftkit/core/foundation/popups/opening/opener.ts';
import { createTriggerPress } from '#weftkit/core/foundation/popups/opening/trigger-press.ts';
import { createPopup } from '#weftkit/core/foundation/popups/popup/popup.ts';
import { selectPreset } from '#weftkit/core/foundation/popups/popup/popup-presets.ts';
import { deriveOpen } from '#weftkit/core/foundation/popups/popup/popup-state.ts';

export const selectOptions = {
  ...listPopupOptions,
  placeholder: 'string',
  virtualFocus: 'boolean',
  autoComplete: 'string',
} as const;

type SelectOptions = OptionValues<typeof selectOptions>;

/**
 * The list popup's state, with what sets a select apart: where the focus stays while the list is
 * open, and what the trigger shows.
 */
export type SelectState = ListPopupState & {
  /** Whether a label part is bound; nothing until the parts are. */
  labeled: boolean | null;
  /** Whether there's a field to search in the list. */
  searchable: boolean;
  /** Whether the focus stays on the trigger while the highlight moves. */
  virtualFocus: boolean;
  placeholder: string | undefined;
  autoComplete: string | undefined;
};

/**
 * The own options come last, so they win over a property of the same name from the list popup.
 */
export const initialSelectState = (options: SelectOptions): SelectState => ({
  ...listPopupState(options),
  labeled: null,
  searchable: false,
  ...syncOwn(options),
});

export const syncSelectState = (options: SelectOptions): Partial<SelectState> => ({
  ...syncListPopup(options),
  ...syncOwn(options),
});

/**
 * Used at the start and on each sync, so an option that is taken away falls back to the same value
 * as one never given.
 */
const syncOwn = ({ virtualFocus = false, placeholder, autoComplete }: SelectOptions) => ({
  virtualFocus,
  placeholder,
  autoComplete,
});

/** Which option the next opening highlights. */
type Target = 'selected' | 'first' | 'last';

export type SelectApi = ReturnType<typeof selectApi>;

/**
 * Joins a list, a popup and a keyboard over one store. The list and the aligned anchor are made
 * before the popup, yet their callbacks use popup and control, so none of those callbacks may run
 * until both are assigned.
 */
export function selectApi(context: PrimitiveContext<SelectOptions, SelectState>) {
  const { store, options, element } = context;
  const change = createChange(context);
  // Set by an opening and used up by initialFocus, which puts it back to selected so that one
  // opening doesn't steer the next.
  let target: Target = 'selected';

  const triggerElement = () => element('trigger');
  const focusTrigger = (how?: FocusOptions) => triggerElement()?.focus(how);
  // True where the focus stays in the field or on the trigger and just the highlight moves. An
  // opening that puts the focus into the list turns it off for that time.
  const isSearching = () => {
    const { searchable, virtualFocus, focusInList } = store.get();
    return (searchable || virtualFocus) && !focusInList;
  };
  // Outside a mounted, searchable list the query counts as empty, so the entries are not narrowed
  // by it.
  const filterQuery = () => {
    const { searchable, mounted, query } = store.get();
    return searchable && mounted ? query : '';
  };

  const list = createListPopup(context, {
    query: filterQuery,
    filter: () => (store.get().searchable ? (options().filter ?? 'contains') : undefined),
    // A query of nothing but spaces counts as empty here.
    showEmpty: () => store.get().searchable && store.get().mounted && !store.get().query.trim(),
    isSearching,
    speaks: () => store.get().searchable,
    close: () => control.hide(),
  });
  const { selection, setValue } = list;
  const { listbox } = list.internal;
  const isChosen = ({ key, value }: { readonly key: string; readonly value: unknown }) =>
    selection.isSelected(key, value);

  const aligned = createAlignedAnchor({
    trigger: triggerElement,
    // With several chosen, the first in list order counts. If it has no element, the anchor gives
    // up the alignment.
    option: () => {
      const chosen = listbox.entries().find(isChosen);
      return chosen && listbox.element(chosen.key);
    },
    isTouched: () => popup.internal.popup.opener() === 'touch',
  });

  const popup = createPopup(context, {
    preset: selectPreset,
    rules: () => ({
      trigger: triggerElement,
      // A focus-out that comes with a focusin already has its new place. In any other, the trigger
      // takes the focus first, and the popup is then told not to move it again. After a press
      // outside, the pressed field gets the focus, provided that the popup really closed.
      dismiss(request) {
        const leaves = request.reason === 'focus-out' && request.event?.type !== 'focusin';
        // Tab then goes on from there.
        if (leaves) focusTrigger({ preventScroll: true });
        const closed = control.hide(leaves ? { ...request, focus: false } : request);
        if (closed && request.reason === 'outside-press') focusPressedField(request.event);
      },
      open({ focus = 'selected', by, event }, open) {
        // Refuses before anything is written, so a disabled select keeps its target and state.
        if (isDisabled(store.get())) return false;
        target = focus as Target;
        const focusInList = opensIntoList(event);
        // Must be stored before the popup opens, since isSearching and initialFocus read it to
        // decide what takes the focus.
        store.set({ focusInList });
        return open(focusInList ? 'keyboard' : (by ?? openerOf(event)));
      },
      onShow(layer) {
        // With virtual focus the keys land on the trigger, outside the layer, so modality has to
        // be tracked there as well.
        const keys = () => {
          const trigger = store.get().virtualFocus && triggerElement();
          return trigger ? [trigger] : [];
        };
        // Only what is shown can scroll, which a bottom sheet is later than its popup is open.
        queueMicrotask(revealChosen);
        return trackModality(layer.el, modalityOf(popup.internal.popup.opener()), keys);
      },
      onOpenChange(open) {
        if (open) return;
        // The offset holds for one opening. The next may have other entries or another choice, so
        // it is measured anew.
        aligned.forget();
        listbox.resetTyping();
        store.set({ highlighted: null });
      },
      // The query waits for the end of the closing, because filterQuery uses it while the list is
      // mounted: cleared sooner, a narrowed list would grow back to full length as it leaves. A
      // reopened list keeps its query.
      onOpenChangeComplete(open, closed) {
        if (open) return;
        store.set({ focusInList: false });
        change('query', '', { reason: closed?.reason ?? 'imperative' });
      },
    }),
  });
  const { control } = popup.internal;
  deriveOpen(context, ['highlighted', 'prepared'], (open, { highlighted, prepared }) =>
    open ? { highlighted, prepared } : { highlighted: null, prepared: true },
  );
  // A new value may need labels from entries that are not prepared yet. A changed query always
  // looks for a new best answer, while changed items do so just where the highlighted one is gone.
  store.subscribe((_liveOnly, _delivered, changed) => {
    if (changed.includes('value') && !store.get().prepared) list.internal.prepareForLabels();
    const isAnswered = changed.includes('query');
    if (isAnswered || changed.includes('items')) settleHighlight(isAnswered);
  });

  /** Elsewhere the highlight does, which comes with the focus. */
  function revealChosen() {
    // Runs in a microtask after showing, so the popup may have closed again by then.
    const { open, presentation } = store.get();
    const isAlone = presentation === 'sheet' || popup.internal.popup.opener() === 'touch';
    const chosen = listbox.entries().find(isChosen);
    const option = chosen && listbox.element(chosen.key);
    if (open && isAlone && option) revealInList(option, element('content'));
  }

  // With multiple, a press toggles the entry and the list stays open. Otherwise the value is set
  // first and the list then closes for the same reason and event. A press that the list doesn't
  // accept ends here.
  function choose(key: string, event: Event) {
    const entry = list.pressed(key, event);
    if (!entry) return;
    const details = { reason: 'item-press', event };
    if (store.get().multiple) {
      setValue(selection.toggled(key, entry.value), details);
    } else {
      setValue(entry.value, details);
      control.hide(details);
    }
  }

  /** Looks for the best answer to a query, or for another option where the highlighted one has gone. */
  function settleHighlight(isAnswered: boolean) {
    const { open, highlighted } = store.get();
    // Without a search, nobody has been anywhere yet.
    if (!open || (highlighted === null && !isSearching())) return;
    // Say "b" is highlighted. New items that still contain it change nothing, but a new query
    // moves the highlight to the first enabled entry. With none enabled, "b" stays if it is still
    // listed, or else the highlight is cleared.
    const isThere = listbox.entries().some(({ key }) => key === highlighted);
    if (isThere && !isAnswered) return;
    const first = listbox.firstEnabled() ?? (isThere ? highlighted : null);
    // The focus goes along, since it went with the option that it was on.
    if (first !== highlighted) listbox.highlight(first);
  }

  const setQuery = (
    query: string,
    { reason = 'imperative', event }: Partial<GivenDetails> = {},
  ): boolean => change('query', query, { reason, event });

  // Object.assign writes into popup.internal itself, so the popup, the list and the keyboard share
  // one object. On equal names the later source wins.
  const base = Object.assign(popup.internal, list.internal, {
    store,
    options,
    choose,
    isSearching,
    triggerElement,
    anchorElement: triggerElement,
    focusTrigger,
    alignedAnchor: aligned.anchor,
    changeValue: setValue,
    searchElement: () => element('input'),

    /** Highlights where the person begins, and gives what takes the focus. */
    initialFocus(): HTMLElement | undefined {
      // Pinned and disabled entries are no place to begin, even when chosen.
      const entries = listbox
        .entries()
        .filter((entry) => !entry.pinned && !listbox.disabled(entry));
      const [first] = entries;
      // Of a, b and c with b chosen, first is a, last is c and selected is b. With nothing chosen,
      // selected falls back to a, and an empty list leaves all three undefined.
      const place = { first, last: entries.at(-1), selected: entries.find(isChosen) ?? first };
      const start = place[target];
      target = 'selected';
      // Moves just the highlight, since the caller gets the element for the focus as the result.
      if (start) listbox.highlight(start.key, { focus: false });
      const content = element('content');
      // While searching, the field comes first, then the trigger under virtual focus, then the
      // content.
      if (isSearching()) {
        return element('input') ?? (store.get().virtualFocus ? triggerElement() : content);
      }
      return (start && listbox.element(start.key)) ?? content;
    },

    typed: (text: string, event: Event) => setQuery(text, { reason: 'input-change', event }),

    /** The browser filled the form in. */
    autofill(text: string) {
      // One filled-in text cannot stand for several values. Otherwise it has to equal a whole key
      // or label, whatever the case: "FRANCE" finds the label "France", but "Fran" finds nothing
      // and leaves the value as it was.
      if (store.get().multiple) return;
      const wanted = text.toLowerCase();
      const entry = listbox
        .entries()
        .find(({ key, label }) => [key, label].some((own) => own.toLowerCase() === wanted));
      if (entry) setValue(entry.value, { reason: 'item-press' });
    },
  });
  const press = createTriggerPress(context.onDestroy);

  return {
    ...popup,
    getValue: () => store.get().value,
    setValue,
    clear: (details?: Partial<GivenDetails>) => setValue(selection.empty(), details),
    getQuery: () => store.get().query,
    setQuery,
    focus: () => focusTrigger(),
    internal: Object.assign(base, createSelectKeyboard(base), {
      consumePressClick: press.consumePressClick,
      /** A mouse or pen went down on the trigger. */
      pointerPress(trigger: HTMLElement, down: PointerEvent) {
        // Read before show or hide changes it, because the release below has to know which of the
        // two this press did.
        const opens = !store.get().open;
        const request = { reason: 'trigger-press', event: down };
        if (opens) control.show({ ...request, by: 'pointer' });
        else control.hide(request);
        // Lets one gesture open the list and choose: press, drag to an option, let go. A release
        // on the trigger, or one neither held nor dragged, leaves the list open for a separate
        // press.
        press.follow(trigger, down, ({ event, target: released, onTrigger, held, dragged }) => {
          if (!opens || onTrigger || !(held || dragged)) return;
          const option = composedClosest(released, '[role="option"]');
          // The release may hit a child of the option, so the option around it is looked up and
          // matched to its entry by element. One that belongs to another list matches none.
          const entry = listbox.entries().find(({ key }) => listbox.element(key) === option);
          if (option && entry) choose(entry.key, event);
        });
      },
    }),
  };
}
