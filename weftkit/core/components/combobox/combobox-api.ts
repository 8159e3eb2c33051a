/**
 * What a combobox does: the text of its field searches in the list, and shows what is chosen once
 * nobody types.
 */
import { createAutoHighlight } from '#weftkit/core/components/combobox/auto-highlight.ts';
import { createComboboxKeyboard } from '#weftkit/core/components/combobox/combobox-keyboard.ts';
import type {
  ComboboxOptions,
  ComboboxState,
} from '#weftkit/core/components/combobox/combobox-state.ts';
import { controlSlots } from '#weftkit/core/components/combobox/control-slots.ts';
import { CREATE, createCreateRow } from '#weftkit/core/components/combobox/create-row.ts';
import { createFieldText } from '#weftkit/core/components/combobox/field-text.ts';
import { isLocked } from '#weftkit/core/foundation/forms/control-state.ts';
import { keepsValueOnReset } from '#weftkit/core/foundation/forms/reset.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { elements } from '#weftkit/core/foundation/kernel/parts.ts';
import {
  highlightedValue,
  highlightFromCode,
} from '#weftkit/core/foundation/lists/engine/highlight.ts';
import { createListPopup } from '#weftkit/core/foundation/lists/listbox-popup/list-popup.ts';
import { opensIntoList } from '#weftkit/core/foundation/lists/parts/field-focus.ts';
import { announceRemoved } from '#weftkit/core/foundation/lists/search/announce-results.ts';
import { composedContains } from '#weftkit/core/foundation/platform/composed.ts';
import { openerOf } from '#weftkit/core/foundation/popups/opening/opener.ts';
import { createPopup } from '#weftkit/core/foundation/popups/popup/popup.ts';
import { comboboxPreset } from '#weftkit/core/foundation/popups/popup/popup-presets.ts';
import { deriveOpen } from '#weftkit/core/foundation/popups/popup/popup-state.ts';

export type ComboboxApi = ReturnType<typeof comboboxApi>;

/**
 * Assembles the combobox from helpers that lean on each other, so their order matters: the list
 * gives the selection and listbox that the highlight, the field text and the keyboard need.
 * Callbacks handed over early, such as `close` and `isFull`, name `steps` and `selection` before
 * those exist, and would throw if a helper reached them while it's still being built.
 */
export function comboboxApi(context: PrimitiveContext<ComboboxOptions, ComboboxState>) {
  const { store, options, element } = context;
  // Goes up at each opening and each closing, so that work begun in one opening can tell whether
  // it's still the same one.
  let openings = 0;
  // Where the highlight starts in the next opening. It's set before the list is shown, used up by
  // initialFocus and dropped on closing.
  let highlightOnOpen: 'first' | 'last' | undefined;

  const isInline = () => store.get().inlineInput !== false;
  const inputElement = () => element('input') as HTMLInputElement | undefined;
  const triggerElement = () => element('trigger');
  // The element that stands for the combobox in the page: the field if it's inline, otherwise the
  // trigger, and the field again where there is no trigger.
  const control = () => (isInline() ? inputElement() : triggerElement()) ?? inputElement();
  const focusControl = (how?: FocusOptions) => control()?.focus(how);

  // In a single inline combobox that shows 'Pear' as its choice, `dirty` is false and the search
  // is empty, so the list isn't narrowed to Pear. Once the text is dirty, it is the search.
  const filterQuery = () => {
    const { multiple, dirty, query } = store.get();
    // A text that shows what is chosen searches nothing.
    return multiple || dirty || !isInline() ? query : '';
  };
  const isFull = () => {
    const { multiple, maxSelected } = store.get();
    // With a maxSelected of 3, the third key makes it full. A single combobox is never full,
    // whatever maxSelected says.
    return multiple && maxSelected !== undefined && selection.keys().length >= maxSelected;
  };
  const list = createListPopup(context, {
    query: filterQuery,
    filter: () => options().filter ?? 'contains',
    isSearching: () => !store.get().focusInList,
    speaks: () => true,
    isFull,
    // At the limit only options that aren't chosen are blocked; a chosen one must stay pressable,
    // or nobody could make room from the list.
    blocked: ({ key, value }) => isFull() && !selection.isSelected(key, value),
    close: () => steps.hide(),
  });
  const { selection } = list;
  const { listbox } = list.internal;
  const highlight = createAutoHighlight(context, {
    listbox,
    isSelected: selection.isSelected,
    query: filterQuery,
  });

  const text = createFieldText(context, { list, isInline, isFull });
  const { restingText, changeQuery, commit, itemLabelled, commitCustom, revertQuery } = text;

  const popup = createPopup(context, {
    preset: comboboxPreset,
    rules: () => ({
      trigger: control,
      get returnFocus() {
        return !isInline();
      },
      contains: (target) =>
        controlSlots.some((slot) =>
          elements(context, slot).some(({ el }) => composedContains(el, target)),
        ),
      dismiss: (request) => hide(request),
      // A locked combobox refuses here. Otherwise focusInList is stored before `open` is called,
      // because initialFocus reads it to pick what gets the focus.
      open({ by, event }, open) {
        if (isLocked(store.get())) return false;
        const opener = by ?? openerOf(event);
        const isSheet = popup.internal.presentation?.resolve() === 'sheet';
        const onInput = event?.composedPath()[0] === inputElement();
        store.set({ focusInList: opensIntoList(event) && !onInput && isInline() });
        // A touch on an inline field outside a sheet is passed on as 'pointer'; in a sheet it
        // stays 'touch'.
        return open(opener === 'touch' && !isSheet && isInline() ? 'pointer' : opener);
      },
      onOpenChange(open, closed) {
        // Counted before the early return, so closings count too.
        openings++;
        if (open) return;
        highlightOnOpen = undefined;
        // Read before the next line resets it, as it decides whether the focus has to go back to
        // the control.
        const { focusInList } = store.get();
        store.set({ highlighted: null, focusInList: false });
        if (focusInList) focusControl({ preventScroll: true });
        const { reason = 'imperative' } = closed ?? {};
        // Whoever looks something up in another window goes on writing afterwards.
        if (reason !== 'window-blur' || !isInline()) revertQuery(reason);
      },
    }),
  });
  const { control: steps } = popup.internal;
  deriveOpen(context, ['highlighted', 'focusInList'], (open, { highlighted, focusInList }) =>
    open ? { highlighted, focusInList } : { highlighted: null, focusInList: false },
  );

  /** Tab leaves from the control, also where the field goes with its popup. */
  function hide(request: Parameters<typeof steps.hide>[0] & { readonly reason: string }) {
    // A focus-out that comes from a keydown is Tab. If the field sits in the popup, the focus
    // first moves to the control, so that the browser's own Tab step goes on from there, and
    // `focus: false` asks the closing not to move it again.
    const leavesPopup = request.reason === 'focus-out' && request.event?.type === 'keydown';
    if (leavesPopup && !isInline()) {
      focusControl({ preventScroll: true });
      steps.hide({ ...request, focus: false });
    } else {
      steps.hide(request);
    }
  }

  const createRow = createCreateRow(context, {
    itemLabelled,
    // A single combobox closes only if nothing opened or closed since: begun at 3 and still at 3
    // closes, 4 leaves the popup alone. A multiple one empties the text only if it's still the
    // text that was created from, so later typing isn't lost.
    onCreated(event, { query, opening }) {
      const details = { reason: 'item-press', event };
      if (!store.get().multiple) {
        if (opening === openings) steps.hide(details);
      } else if (store.get().query === query && !options().keepQuery) {
        changeQuery('', details);
      }
    },
  });

  function choose(key: string, event: Event) {
    const { multiple } = store.get();
    // The create row has a key of its own and takes another path, so it's sorted out before the
    // list is asked for an entry.
    if (key === CREATE) {
      createRow.create(event, openings);
      return;
    }
    const entry = list.pressed(key, event);
    if (!entry) return;
    const details = { reason: 'item-press', event };
    if (multiple) {
      // A refused change leaves the text as it is. With keepQuery the text goes on filtering
      // though it's no longer dirty, since filterQuery uses any text of a multiple combobox.
      if (!commit(selection.toggled(key, entry.value), details)) return;
      if (options().keepQuery) store.set({ dirty: false });
      else changeQuery('', details);
      return;
    }
    // The choice comes before the closing, because closing runs revertQuery, which should find the
    // new value in place.
    text.choose(entry.value, details);
    steps.hide(details);
  }

  // This writes into popup.internal itself, so `base` and popup.internal are one object. On equal
  // names the later source wins.
  const base = Object.assign(popup.internal, list.internal, {
    store,
    options,
    choose,
    hide,
    createShown: createRow.createShown,
    maxReached: (key: string, value: unknown) => isFull() && !selection.isSelected(key, value),
    allowCustomValue: () => options().allowCustomValue ?? false,
    inputElement,
    triggerElement,
    focusControl,
    revertQuery,
    anchorElement() {
      const place = (isInline() && element('chips')) || control();
      // A field that has moved into the popup left its hidden input where it was.
      return place && element('content')?.contains(place) ? element('form-input') : place;
    },

    /** The field's text was changed by the person. */
    typed(query: string, event?: Event) {
      if (isLocked(store.get())) return;
      const { open } = store.get();
      const details = { reason: 'input-change', event };
      if (!changeQuery(query, details, true)) {
        // The browser already shows what was typed, so a change that wasn't made is taken back in
        // the field. Where the owner controls the text through options, the field is left alone.
        const input = inputElement();
        if (input && options().query === undefined) input.value = store.get().query;
      } else if (!query) {
        text.clearValue(details);
      }
      // Text that arrives while the field has no focus is treated as if the person had just left:
      // it's reverted and opens no list.
      if (!inputElement()?.matches(':focus')) {
        revertQuery('focus-out', event);
        return;
      }
      if (!open) {
        // Set before `show`, so that initialFocus finds it. An emptied text leaves no starting
        // place.
        if (options().autoHighlight && query) highlightOnOpen = 'first';
        steps.show({ reason: 'input-change', event });
      }
      highlight.settle();
    },

    /** Highlights where the person begins, and gives what takes the focus. */
    initialFocus(): HTMLElement | undefined {
      const { focusInList, presentation } = store.get();
      // Taken and cleared at once, so that it serves a single opening.
      const at = highlightOnOpen;
      highlightOnOpen = undefined;
      if (focusInList) {
        // Starts at the first enabled option that is chosen, else at the first enabled one. With A
        // chosen but disabled, B free and C chosen, that is C. If no option is enabled, the
        // popup's content takes the focus.
        const entries = listbox.entries().filter((entry) => !listbox.disabled(entry));
        const start =
          entries.find(({ key, value }) => selection.isSelected(key, value)) ?? entries[0];
        if (start) listbox.highlight(start.key, { focus: false });
        return (start && listbox.element(start.key)) ?? element('content');
      }
      const { autoHighlight } = options();
      // With 'selected' and nothing chosen there is no target, so a place asked for by a key, such
      // as 'first' from ArrowDown, still applies below.
      const hasPlace = autoHighlight === 'selected' && highlight.target() !== undefined;
      if (autoHighlight === 'always' || hasPlace) highlight.settle(false);
      else if (at === 'first' && autoHighlight && filterQuery().trim()) highlight.settle();
      else if (at) listbox.move(at);
      if (!isInline()) return inputElement() ?? element('content');
      return presentation === 'sheet' ? inputElement() : undefined;
    },

    /** The field only searches, so it begins empty. */
    beginSearch() {
      const { dirty, query } = store.get();
      // Typed text is dirty and stays, and a text that the options control isn't touched.
      if (!dirty && query && options().query === undefined) store.set({ query: '' });
    },

    reset() {
      const { value, defaultValue } = options();
      if (keepsValueOnReset(value, defaultValue)) return;
      // The value goes back first, so that restingText is worked out from the restored choice.
      commit(store.get().initial, { reason: 'reset' });
      changeQuery(restingText(), { reason: 'reset' });
    },
  });

  const keyboard = createComboboxKeyboard({
    store,
    listbox,
    selection,
    show: (request) => steps.show(request),
    hide,
    choose,
    // `openings` is read at the moment of the key press, so onCreated can compare it later.
    create: (event) => createRow.create(event, openings),
    remove,
    itemLabelled,
    commitCustom,
    hasCreate: createRow.hasCreate,
    allowCustomValue: base.allowCustomValue,
    chips: () => elements(context, 'chip').map(({ el }) => el),
    inputElement,
    focusInput: () => inputElement()?.focus({ preventScroll: true }),
    highlightOnOpen(which) {
      highlightOnOpen = which;
    },
  });

  function remove(value: unknown, event?: Event) {
    // The label is looked up while the value is still chosen. It's announced only if the removal
    // goes through.
    const label = selection.labelOf(value);
    const rest = selection.without(list.internal.keyOf(value));
    if (!commit(rest, { reason: 'remove-press', event })) return;
    announceRemoved(label, options().announcement);
  }

  return {
    ...popup,
    getValue: () => store.get().value,
    setValue: list.setValue,
    /** Tells whether there was anything to clear. */
    clear({ reason = 'imperative', event }: Partial<GivenDetails> = {}): boolean {
      if (isLocked(store.get())) return false;
      const hadValue = selection.keys().length > 0;
      // A refused change of the value stops here with the text untouched. With nothing chosen no
      // change is asked for, and the result depends on the text alone.
      if (hadValue && !commit(selection.empty(), { reason, event })) return false;
      text.forgetCleared();
      const queryReason = reason === 'clear-press' ? reason : 'imperative';
      return changeQuery('', { reason: queryReason, event }) || hadValue;
    },
    getQuery: () => store.get().query,
    setQuery(query: string, { reason = 'imperative', event }: Partial<GivenDetails> = {}): boolean {
      const changed = changeQuery(query, { reason, event }, true);
      highlight.settle();
      return changed;
    },
    getHighlighted: () => highlightedValue(listbox, store.get().highlighted),
    // Gives false while closed. Null takes the highlight away, so it's passed on as it is instead
    // of being turned into a key.
    highlight: (value: unknown) =>
      store.get().open &&
      highlightFromCode(
        listbox,
        value === null ? null : list.internal.keyOf(value),
        store.get().highlighted,
      ),
    focus: () => focusControl(),
    internal: Object.assign(base, keyboard, { remove }),
  };
}
