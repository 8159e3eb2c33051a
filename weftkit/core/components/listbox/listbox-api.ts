/** What a list does that always shows: one stop for Tab, and the focus goes along with the highlight. */
import { rowStep } from '#weftkit/core/components/listbox/row-step.ts';
import {
  type Orientation,
  orientationOf,
  radioStep,
} from '#weftkit/core/foundation/focus/collection.ts';
import { isLocked } from '#weftkit/core/foundation/forms/control-state.ts';
import { onceAfterBind } from '#weftkit/core/foundation/kernel/after-bind.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { deriveState } from '#weftkit/core/foundation/kernel/derive.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';
import type { OptionValues } from '#weftkit/core/foundation/kernel/kinds.ts';
import {
  type ChoiceState,
  choiceOptions,
  choiceState,
  createChoice,
  syncChoice,
} from '#weftkit/core/foundation/lists/choice/choice.ts';
import { highlightedValue } from '#weftkit/core/foundation/lists/engine/highlight.ts';
import { itemKey, type ListboxEntry } from '#weftkit/core/foundation/lists/engine/list-data.ts';
import { followLink, listStep } from '#weftkit/core/foundation/lists/engine/list-keys.ts';
import { createFilteredListbox } from '#weftkit/core/foundation/lists/engine/listbox-engine.ts';
import type { ListStep } from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import { createItemIcons } from '#weftkit/core/foundation/lists/parts/item-icons.ts';
import { isRTL } from '#weftkit/core/foundation/platform/platform.ts';
import { isTypeaheadKey } from '#weftkit/core/foundation/text/typeahead.ts';

export const listboxOptions = {
  ...choiceOptions,
  orientation: 'string',
  /** "manual": only Enter, Space and a click choose. */
  activation: 'string',
} as const;

type ListboxOptions = OptionValues<typeof listboxOptions>;

export type ListboxState = ChoiceState & {
  orientation: Orientation;
  /** The key of the option that Tab reaches. */
  stop: string | null;
  /** Grows with the icons that options have. */
  icons: number;
};

/**
 * The part of the state that follows the options. `listboxState` and `syncListbox` both spread it,
 * so the first state and every later change read the orientation by the same rule, with "vertical"
 * handed over as the fallback.
 */
const syncOwn = ({ orientation }: ListboxOptions) => ({
  orientation: orientationOf<Orientation>(orientation, 'vertical'),
});

export const listboxState = (options: ListboxOptions): ListboxState => ({
  ...choiceState(options),
  ...syncOwn(options),
  stop: null,
  icons: 0,
});

/**
 * Leaves out `stop` and `icons`: the list keeps these itself, and returning them here would reset
 * them whenever an option changes.
 */
export const syncListbox = (options: ListboxOptions): Partial<ListboxState> => ({
  ...syncChoice(options),
  ...syncOwn(options),
});

export type ListboxApi = ReturnType<typeof listboxApi>;

export function listboxApi(context: PrimitiveContext<ListboxOptions, ListboxState>) {
  const { store, options, element } = context;
  const toKey = (value: unknown) => itemKey(value, options().itemToValue);
  /** Whether the person is in the list, also while the option goes that has the focus. */
  let inUse = false;

  const listbox = createFilteredListbox({
    store,
    focus: 'real',
    items: () => store.get().items,
    toKey,
    loop: () => options().loop ?? false,
    active: () => inUse,
    // Reads `listbox`, which is assigned only when this call returns, so the callback must not run
    // while the list is being created.
    onHighlight(key, index, event) {
      options().onHighlight?.(highlightedValue(listbox, key), { index, ...(event && { event }) });
    },
    container: () => element('root'),
    onRegister: onceAfterBind(() => store.set({ mounts: store.get().mounts + 1 })),
  });
  const choice = createChoice(context, { listbox, toKey });
  const { selection, setValue } = choice;
  const isChosen = ({ key, value }: ListboxEntry) => selection.isSelected(key, value);

  // Exactly one option is the stop, looked for in this order: highlighted, chosen, first enabled,
  // first of all. With a (disabled), b and c, and c chosen, Tab reaches c; with nothing chosen it
  // reaches b; with all three disabled it still reaches a. An empty list gives null, and `focus`
  // then turns to the root.
  deriveState(context, ['stop'], ({ highlighted }) => {
    const entries = listbox.entries();
    const stop =
      entries.find(({ key }) => key === highlighted) ??
      entries.find(isChosen) ??
      entries.find((entry) => !entry.disabled) ??
      entries[0];
    return { stop: stop?.key ?? null };
  });

  /** Chooses an option, or no longer. */
  function choose(key: string, event?: Event) {
    const entry = listbox.find(key);
    if (!entry || listbox.disabled(entry) || isLocked(store.get())) return;
    const { multiple, required } = store.get();
    const details = { reason: 'item-press', event };
    listbox.remember(key, entry.label, entry.value);
    // Where several can be chosen, a press flips that option alone. Otherwise a press on b while a
    // is chosen sets b, and a second press on b sets null, unless the list is required: then the
    // second press changes nothing.
    if (multiple) setValue(selection.toggled(key, entry.value), details);
    else if (!isChosen(entry)) setValue(entry.value, details);
    else if (!required) setValue(null, details);
  }

  /** Highlights an option, and chooses it where moving does. */
  function moveTo(key: string | undefined, event: KeyboardEvent) {
    // Comes before the lookup, so that a key that leads nowhere, such as an arrow past the last
    // row, does not scroll the page either.
    event.preventDefault();
    const entry = key === undefined ? undefined : listbox.find(key);
    if (!entry) return;
    listbox.highlight(entry.key, { event });
    // With several choices, moving only highlights, as each step would otherwise replace the whole
    // selection. A disabled option can be highlighted on the way but is not chosen.
    const moves = options().activation !== 'manual' && !store.get().multiple;
    if (moves && !listbox.disabled(entry)) {
      setValue(entry.value, { reason: 'list-navigation', event });
    }
  }

  function stepOf(event: KeyboardEvent): ListStep | undefined {
    if (event.key === 'Home') return 'first';
    if (event.key === 'End') return 'last';
    const { orientation } = store.get();
    if (orientation === 'vertical') return listStep(event);
    const isAcross = event.key === 'ArrowUp' || event.key === 'ArrowDown';
    // Up and Down give no step in a horizontal list, which lets `onKeyDown` go on to its branch
    // for wrapped rows. Left and Right depend on the reading direction, so it is read anew at each
    // press.
    return isAcross ? undefined : radioStep(event.key, isRTL(element('root')));
  }

  // Gives false without touching the value where only one option can be chosen.
  const selectAll = (details: Partial<GivenDetails> = {}) =>
    store.get().multiple && setValue(listbox.selectable().map(listbox.valueOf), details);

  return {
    getValue: () => store.get().value,
    setValue,
    clear: (details?: Partial<GivenDetails>) => setValue(selection.empty(), details),
    /** Chooses everything, where several can be chosen. */
    selectAll,
    focus: () => {
      const { stop } = store.get();
      (stop === null ? element('root') : listbox.element(stop))?.focus();
    },
    internal: {
      ...choice.internal,
      icons: createItemIcons(store),
      filterQuery: () => '',
      choose,
      /** The focus came to an option. */
      onFocusIn(key: string, event: FocusEvent) {
        inUse = true;
        // The focus is already on the option, so the highlight must not move it again. When the
        // highlight itself brought the focus here, the keys are equal and nothing is reported
        // twice.
        if (store.get().highlighted !== key) listbox.highlight(key, { focus: false, event });
      },
      onFocusOut(event: FocusEvent, root: HTMLElement) {
        // Runs after the focus has settled, since `:focus-within` has to see where it went. A move
        // from one option to another therefore leaves the highlight alone; only a move out of the
        // root clears it.
        const leave = () => {
          if (!inUse || root.matches(':focus-within')) return;
          inUse = false;
          listbox.highlight(null, { event });
        };
        if (event.relatedTarget) {
          queueMicrotask(leave);
          return;
        }
        // An option that goes hands the focus on, and another window gives it back.
        setTimeout(() => {
          // Without a related target the element may have been removed or the window left. In both
          // cases `inUse` stays true and the highlight stays, so the list can carry on from there;
          // a plain click on an empty part of the page does leave.
          const { target } = event;
          if (target instanceof Node && target.isConnected && document.hasFocus()) leave();
        });
      },
      onKeyDown(event: KeyboardEvent) {
        const { highlighted, orientation, multiple } = store.get();
        const { key, altKey, ctrlKey, metaKey } = event;
        // In a list with a single choice this falls through to the branches below.
        if ((ctrlKey || metaKey) && !altKey && key === 'a' && multiple) {
          event.preventDefault();
          selectAll({ reason: 'item-press', event });
          return;
        }
        const step = stepOf(event);
        if (step !== undefined) {
          moveTo(listbox.stepKey(step), event);
        } else if (orientation === 'horizontal' && (key === 'ArrowDown' || key === 'ArrowUp')) {
          // Positions are measured at each press, as wrapping changes with the width. With options
          // a, b, c in one row and d, e below, ArrowDown on b leads to whichever of d and e has
          // its middle nearest to b's.
          const places = listbox
            .entries()
            .map((entry) => ({ key: entry.key, el: listbox.element(entry.key) }));
          moveTo(rowStep(places, highlighted, key === 'ArrowDown' ? 1 : -1), event);
        } else if (key === 'Enter' || (key === ' ' && !listbox.typing())) {
          // A space typed in the middle of a search belongs to the search and is left to the last
          // branch. A link that was followed is not chosen as well.
          event.preventDefault();
          const isLink = highlighted !== null && followLink(listbox.element(highlighted), event);
          if (highlighted !== null && !isLink) choose(highlighted, event);
        } else if (isTypeaheadKey(event)) {
          moveTo(listbox.search(key, highlighted)?.key, event);
        }
      },
    },
  };
}
