/** The text field of a combobox from the moment it's in the page. */
import type { ComboboxApi } from '#weftkit/core/components/combobox/combobox-api.ts';
import type { ComboboxState } from '#weftkit/core/components/combobox/combobox-state.ts';
import { controlSlots } from '#weftkit/core/components/combobox/control-slots.ts';
import { takeTypedText } from '#weftkit/core/foundation/forms/typed-text.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { restoreFocus } from '#weftkit/core/foundation/kernel/modality.ts';
import { elements } from '#weftkit/core/foundation/kernel/parts.ts';
import type { Part } from '#weftkit/core/foundation/kernel/slot.ts';
import { bindFieldName } from '#weftkit/core/foundation/lists/parts/field-name.ts';
import { flagWhileBound } from '#weftkit/core/foundation/platform/bound-keys.ts';
import { composedClosest, composedContains } from '#weftkit/core/foundation/platform/composed.ts';
import { bindSheetInput } from '#weftkit/core/foundation/popups/display/sheet-input.ts';
import { focusIsLost } from '#weftkit/core/foundation/popups/focus/focus-state.ts';
import { bindPageLocale } from '#weftkit/core/foundation/text/locale.ts';

type ComboboxPart = Part<ComboboxState, ComboboxApi>;

/** Fields whose label was just clicked: the click that follows on them opens nothing. */
const labelled = new WeakSet<Element>();

export const wasLabelClicked = (input: Element) => labelled.has(input);

/**
 * Ties the field to the store for as long as it's in the page; the returned release undoes the
 * bindings joined at the end.
 */
export function bindComboboxInput(input: HTMLInputElement, part: ComboboxPart) {
  const { id, store, api } = part;
  const { control, presentation, typed, prepareForLabels, beginSearch } = api.internal;
  bindPageLocale(input, (pageLocale) => store.set({ pageLocale }));
  bindFieldName(input, store, id);
  queueMicrotask(prepareForLabels);

  // A bottom sheet only borrows the field for as long as it's open.
  const holder = '[data-slot="combobox-content"], [data-slot="combobox-header"]';
  // The nearest holder decides. A field in the header counts as inline even if that header lies
  // inside the content; only one held directly by the content is a pure search field.
  const isInline = !composedClosest(input, holder)?.matches('[data-slot="combobox-content"]');
  // Has to come before the stored text is read below, or the field would begin with the old text.
  if (!isInline) beginSearch();
  takeTypedText(input, [store.get().query], (text) => typed(text));
  let written: string | undefined;
  const write = () => {
    const { query } = store.get();
    // `written` is the stored text last seen here. A store change that leaves the query alone
    // doesn't touch the field, and an equal text isn't assigned again, as that can move the caret.
    if (query !== written && query !== input.value) input.value = query;
    written = query;
  };
  write();
  return joinReleases([
    store.subscribe(write),
    isInline ? flagWhileBound(store, 'inlineInput', { now: true }) : undefined,
    presentation &&
      bindSheetInput(input, {
        store,
        presentation,
        open: (event) => control.show({ event, by: 'touch', reason: 'trigger-press' }),
      }),
    on(input.ownerDocument, 'click', (event) => noteLabelClick(event, input), true),
    keepFocusWhileHidden(input, () => store.get().open),
  ]);
}

/** Whatever hides the field for a moment takes the focus, and gives it back only to an open list. */
function keepFocusWhileHidden(input: HTMLInputElement, isOpen: () => boolean) {
  // An observer also reports once when it starts, while the field is still hidden, hence the
  // check. It then disconnects, so the focus is given back at most once, and only if nothing else
  // has taken it.
  const shown = new ResizeObserver(() => {
    if (!input.checkVisibility()) return;
    shown.disconnect();
    if (isOpen() && focusIsLost(input.ownerDocument)) restoreFocus(input);
  });
  return joinReleases([
    on(input, 'focusout', () => {
      // Watches only after a focus loss that came with the field being hidden; an ordinary leave
      // starts nothing.
      if (isOpen() && !input.checkVisibility()) shown.observe(input);
    }),
    () => shown.disconnect(),
  ]);
}

function noteLabelClick({ target }: Event, input: HTMLInputElement) {
  const label = target instanceof Element && target.closest('label');
  // `label.control` is the field a label belongs to. A click on the field itself inside its label
  // is no label click.
  if (!label || label.control !== input || target === input) return;
  labelled.add(input);
  // The browser sends the field a click of its own right after the label's. The timer runs once
  // both are over, so the mark covers just that second click.
  setTimeout(() => labelled.delete(input));
}

/** The focus left the field: nobody searches any more, unless it stays with the combobox. */
export function onInputFocusOut(
  event: FocusEvent,
  { api, store, el }: ComboboxPart & { readonly el: HTMLElement },
) {
  const { open, presentation } = store.get();
  const { internal } = api;
  const next = event.relatedTarget;
  // Focus that goes to one of the combobox's own parts, or into its popup, hasn't left. Without a
  // next element, a sheet, a window that lost the focus or a hidden field isn't taken as leaving
  // either.
  if (next instanceof Node) {
    const own = [
      ...controlSlots.flatMap((slot) => elements(internal, slot).map(({ el }) => el)),
      internal.popup.element(),
    ];
    if (own.some((element) => element && composedContains(element, next))) return;
  } else if (presentation === 'sheet' || !document.hasFocus() || !el.checkVisibility()) {
    return;
  }
  // The focus has already moved on, so closing must not pull it back. With the list closed, only
  // the text is left to settle.
  if (open) internal.control.hide({ reason: 'focus-out', event, focus: false });
  else internal.revertQuery('focus-out', event);
}
