/** The parts that every component over the autocomplete core has. Its owner spreads them. */
import { takeTypedText } from '#weftkit/core/foundation/forms/typed-text.ts';
import type { SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import { listStepKeys } from '#weftkit/core/foundation/lists/engine/list-keys.ts';
import { optionId } from '#weftkit/core/foundation/lists/engine/option-id.ts';
import { pressKeepsFocus } from '#weftkit/core/foundation/lists/parts/field-focus.ts';
import { bindFieldName, type FieldName } from '#weftkit/core/foundation/lists/parts/field-name.ts';
import {
  type ItemOwner,
  listItemProps,
  positionAttrs,
  registerItem,
} from '#weftkit/core/foundation/lists/parts/list-items.ts';
import type {
  AutocompleteCore,
  AutocompleteState,
} from '#weftkit/core/foundation/lists/search/autocomplete-core.ts';

/** The core's own operations, and what its owner makes of the person's. */
type AutocompleteOwner = {
  /**
   * `typed`, `onKeyDown` and `choose` come from the owner on top of the core, so the parts below
   * hand events on and decide nothing about them.
   */
  readonly internal: AutocompleteCore & {
    /** Without an event, the text was there before the page's scripts. */
    typed(text: string, event?: Event): void;
    onKeyDown(event: KeyboardEvent): void;
    choose(key: string, event: Event): void;
  };
};

/** The text field. */
export const fieldPart = <
  State extends AutocompleteState & { fieldName: FieldName | null },
  Api extends AutocompleteOwner,
>(
  slot: SlotMaker<State, Api>,
) =>
  slot({
    role: 'combobox',
    focus: 'native',
    keys: listStepKeys,
    // A state without `open` counts as open, so such a field says `aria-expanded="true"` from the
    // start.
    attrs: ({ open = true }, { id, api }) => ({
      id: `${id}-input`,
      value: api.internal.matchQuery(),
      autocomplete: 'off',
      autocapitalize: 'none',
      spellcheck: 'false',
      'aria-expanded': String(open),
    }),
    // Focus stays in the field while the highlight moves, so assistive technology learns of the
    // highlighted option from this id.
    live: (state, { api }) => ({ 'aria-activedescendant': api.internal.activeDescendant(state) }),
    on: {
      input: (event, { el, api }) => api.internal.typed((el as HTMLInputElement).value, event),
      keydown: (event, { api }) => api.internal.onKeyDown(event),
    },
    bind(field: HTMLInputElement, { id, store, api }) {
      const { matchQuery, typed } = api.internal;
      bindFieldName(field, store, id);
      // Has to come before the first `write`, which would replace text already in the field with
      // the query. The arrow passes the text alone, so `typed` runs without an event.
      takeTypedText(field, [matchQuery()], (text) => typed(text));
      let written: string | undefined;
      // Runs on every change of the store, but touches the field only when the query itself has
      // changed since the last run. If the query stays "a" while the field shows "ab", a moved
      // highlight leaves "ab" alone. The second test skips a field that already shows the query.
      const write = () => {
        const query = matchQuery();
        if (query !== written && query !== field.value) field.value = query;
        written = query;
      };
      write();
      return store.subscribe(write);
    },
  });

/** One option. It renders again only for what concerns it, if its owner adds `selects`. */
export const optionPart = <
  State extends { highlighted: string | null; focusInList?: boolean },
  Api extends ItemOwner & {
    /**
     * Asks for no more than the two calls an option makes, so an owner without `typed` or
     * `onKeyDown` fits too.
     */
    readonly internal: Pick<AutocompleteOwner['internal'], 'hover' | 'choose'>;
  },
>(
  slot: SlotMaker<State, Api>,
) =>
  slot({
    role: 'option',
    focus: 'active-descendant',
    props: listItemProps,
    // With `focusInList` the option gets a tabindex of -1: scripts can focus it, while the Tab key
    // passes it by. An option that doesn't match stays in the document with `hidden` set.
    attrs: ({ focusInList }, { id, key, props, api }) => ({
      id: optionId(id, key),
      tabindex: focusInList ? '-1' : undefined,
      'aria-disabled': props.disabled ? 'true' : undefined,
      'data-disabled': props.disabled ? '' : undefined,
      ...positionAttrs(props.index, api.internal.listbox),
      hidden: api.internal.listbox.matches(key, props) ? undefined : '',
    }),
    // Compares the option's own key with the highlight. When it moves from "a" to "b", the results
    // change for those two alone, and a highlight of null selects none.
    live: ({ highlighted }, { key }) => ({
      'aria-selected': String(highlighted === key),
      'data-highlighted': highlighted === key ? '' : undefined,
    }),
    on: {
      ...pressKeepsFocus,
      pointermove: (event, { key, api }) => api.internal.hover(key, event),
    },
    press: ({ key, api }, event) => api.internal.choose(key, event),
    // After leaving the list, the element is marked as unselected by hand, since one that was
    // highlighted at that moment could go on claiming to be selected.
    bind(element, part) {
      const leave = registerItem(element, part);
      return () => {
        leave();
        element.ariaSelected = 'false';
      };
    },
  });
