/** A list to choose from that is always there, for tests: the engine, a selection and their parts. */
import { createParts } from '#weftkit/bindings/create-parts.tsx';
import {
  controlDataAttrs,
  type FormControlState,
  isLocked,
} from '#weftkit/core/foundation/forms/control-state.ts';
import { createChange } from '#weftkit/core/foundation/kernel/change.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import { formatLabels } from '#weftkit/core/foundation/lists/choice/format-labels.ts';
import {
  hiddenInputPart,
  rootPart,
  valueInputPart,
} from '#weftkit/core/foundation/lists/choice/list-form.ts';
import {
  createValueSelection,
  type SelectionState,
  type ValueOptions,
} from '#weftkit/core/foundation/lists/choice/value-selection.ts';
import { itemKey, type ListData } from '#weftkit/core/foundation/lists/engine/list-data.ts';
import { listKeyDown } from '#weftkit/core/foundation/lists/engine/list-keys.ts';
import { createFilteredListbox } from '#weftkit/core/foundation/lists/engine/listbox-engine.ts';
import type { ItemProps, ListState } from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import { keepListing, noListing } from '#weftkit/core/foundation/lists/engine/listing.ts';
import { optionId } from '#weftkit/core/foundation/lists/engine/option-id.ts';
import { itemIconPart, optionIcon } from '#weftkit/core/foundation/lists/parts/item-icons.ts';
import { bindItem, listItemProps } from '#weftkit/core/foundation/lists/parts/list-items.ts';
import {
  groupLabelPart,
  itemIndicatorPart,
  optionGroupPart,
  optionSeparatorPart,
} from '#weftkit/core/foundation/lists/parts/list-parts.ts';

type ChoiceListState = ListState &
  SelectionState &
  FormControlState & {
    /**
     * Starts as true, and neither sync nor the api writes it, so the list has no way of its own to
     * close.
     */
    open: boolean;
    items: ListData | undefined;
    /**
     * Goes up by one in countMount, both when the listbox registers something and when `arrived`
     * is called. Nothing in the api lowers it, so it tells of arrivals and not of how many items
     * are there now.
     */
    mounts: number;
    groupLabels: readonly string[];
  };

/**
 * Presses and keys both end in choose, which works out the new value and hands it to setValue, and
 * that passes it on to change. The highlight is only a key in the store, which the list turns into
 * an option's id for aria-activedescendant.
 */
export const choiceList = definePrimitive({
  name: 'choice-list',
  options: {
    value: 'value',
    defaultValue: 'value',
    onValueChange: 'callback',
    multiple: 'boolean',
    disabled: 'boolean',
    required: 'boolean',
    name: 'string',
    itemToValue: typed<ValueOptions['itemToValue']>('value'),
    itemToLabel: typed<ValueOptions['itemToLabel']>('value'),
    isItemEqualToValue: typed<ValueOptions['isItemEqualToValue']>('value'),
  },
  state({ defaultValue, multiple }): ChoiceListState {
    // Without a default, an empty choice is [] for many values and null for one. A defaultValue of
    // null falls through to the same rule, so with `multiple` it becomes [].
    const value = defaultValue ?? (multiple ? [] : null);
    return {
      value,
      initial: value,
      multiple: false,
      open: true,
      items: undefined,
      highlighted: null,
      listing: noListing,
      labels: 0,
      mounts: 0,
      groupLabels: [],
      disabled: false,
      formDisabled: false,
      readOnly: false,
      required: false,
      name: undefined,
      form: undefined,
    };
  },
  // A value of undefined is left out of the result altogether, so that a list without a `value`
  // option keeps what was chosen in it. The other options fall back to false, or to undefined for
  // the name.
  sync: ({ value, multiple = false, disabled = false, required = false, name }) => ({
    multiple,
    disabled,
    required,
    name,
    ...(value === undefined ? {} : { value }),
  }),
  live: ['highlighted', 'labels'],
  api(context) {
    const { store, options, element } = context;
    const change = createChange(context);
    const toKey = (value: unknown) => itemKey(value, options().itemToValue);
    const listbox = createFilteredListbox({
      store,
      focus: 'virtual',
      toKey,
      container: () => element('list'),
      // The arrow puts off reading countMount until something registers. Handing over countMount
      // itself would throw here, because its const is only set further down.
      onRegister: () => countMount(),
    });
    const selection = createValueSelection({ ...context, listbox, toKey });
    // An entry's string is 's' while it is selected and empty otherwise: with b chosen among a, b
    // and c, they are '', 's' and ''. The selected keys are the input, since the strings depend on
    // them. This has to come after the selection is created.
    keepListing(store, listbox, {
      entry: (key, value) => (selection.isSelected(key, value) ? 's' : ''),
      inputs: () => [selection.keys()],
    });
    const countMount = () => store.set({ mounts: store.get().mounts + 1 });
    // Every change of value that the api makes comes through here: a press, a restore, a reset or
    // a call from outside. Restoring is stopped first, so that a saved value still waiting can't
    // replace the newer one.
    const setValue = (value: unknown, reason = 'imperative', event?: Event) => {
      selection.stopRestoring();
      return change('value', value, { reason, event });
    };
    const choose = (key: string, event: Event) => {
      const entry = listbox.find(key);
      // A key that the listbox doesn't know, a disabled entry and a locked list all end here
      // without a change. Callers such as the press handler rely on this and check nothing
      // themselves.
      if (!entry || listbox.disabled(entry) || isLocked(store.get())) return;
      const { multiple } = store.get();
      // With `multiple`, the pressed entry is toggled within the present selection. Otherwise its
      // value replaces the old one, so pressing the chosen option again hands on the same value
      // and doesn't clear it.
      const value = multiple ? selection.toggled(key, entry.value) : entry.value;
      setValue(value, 'item-press', event);
    };
    return {
      focus: () => element('list')?.focus(),
      setValue,
      restore: (saved: string) => selection.restore(saved, (value) => setValue(value, 'restore')),
      internal: {
        listbox,
        selection,
        choose,
        keyOf: toKey,
        arrived: countMount,
        // The list has no search field, so its query is always empty.
        filterQuery: () => '',
        itemProps: (key: string): ItemProps | undefined => context.props('item', key),
        serialized: selection.keys,
        // Goes back to the value that state() put aside as `initial`, which later changes of
        // `value` leave alone.
        reset: () => setValue(store.get().initial, 'reset'),
        // Kept apart from `disabled`, which sync writes from the options and would otherwise
        // overwrite.
        setFormDisabled: (formDisabled: boolean) => store.set({ formDisabled }),
        /** Where somebody begins who comes to the list by keyboard. */
        enter() {
          // Begins at the first selected entry, else at the first enabled one, else nowhere. With
          // c chosen among a, b and c it is c; with nothing chosen and a disabled it is b. A
          // highlight that is already set stays, which matters because focusin can come more than
          // once.
          const chosen = listbox.entries().find(({ key }) => selection.isSelected(key));
          if (store.get().highlighted === null) {
            listbox.highlight(chosen?.key ?? listbox.firstEnabled() ?? null);
          }
        },
        onKeyDown(event: KeyboardEvent) {
          const { highlighted } = store.get();
          const search = () => {
            const found = listbox.search(event.key, highlighted);
            if (found) listbox.highlight(found.key, { event });
          };
          // A space in the middle of typing, as in "new y", belongs to the text that is searched
          // for, so it doesn't get to listKeyDown, which is given choose. Its default is prevented
          // because the browser would scroll by it.
          if (event.key === ' ' && listbox.typing()) {
            event.preventDefault();
            search();
          } else {
            listKeyDown(event, { listbox, highlighted, choose, focusInput: search });
          }
        },
      },
    };
  },
  slots: (slot) => ({
    root: rootPart(slot, { focusOnSelfClick: true }),
    label: slot({ attrs: (_state, { id }) => ({ id: `${id}-label` }) }),
    list: slot({
      role: 'listbox',
      focus: 'tab-stop',
      // A disabled list has no tabindex, which takes it out of the tab order. False states are
      // left out as undefined and not written as 'false'.
      attrs: (state, { id }) => ({
        tabindex: state.disabled ? undefined : '0',
        'aria-labelledby': `${id}-label`,
        'aria-multiselectable': state.multiple ? 'true' : undefined,
        'aria-disabled': state.disabled ? 'true' : undefined,
        'aria-required': state.required ? 'true' : undefined,
        ...controlDataAttrs(state),
      }),
      // Must build the id with the same optionId as the item does, or the attribute would point at
      // no element. With nothing highlighted it is left out.
      live: ({ highlighted }, { id }) => ({
        'aria-activedescendant': highlighted === null ? undefined : optionId(id, highlighted),
      }),
      on: {
        focusin: (_event, { api }) => api.internal.enter(),
        keydown: (event, { api }) => api.internal.onKeyDown(event),
      },
    }),
    item: slot({
      role: 'option',
      props: listItemProps,
      // Whether an option is selected is asked of the selection and not read from the state
      // argument, so key and value have to be those that the item was given.
      attrs: (_state, { id, key, props, api }) => ({
        id: optionId(id, key),
        'aria-selected': String(api.internal.selection.isSelected(key, props.value)),
        'aria-disabled': props.disabled ? 'true' : undefined,
      }),
      live: ({ highlighted }, { key }) => ({
        'data-highlighted': highlighted === key ? '' : undefined,
      }),
      press: ({ key, api }, event) => api.internal.choose(key, event),
      bind: (element, part) => bindItem(element, part),
    }),
    'item-icon': itemIconPart(slot, optionIcon),
    'item-indicator': itemIndicatorPart(slot),
    group: optionGroupPart(slot),
    'group-label': groupLabelPart(slot),
    separator: optionSeparatorPart(slot),
    value: slot({
      // The text joins the labels of all that is selected. The keys are given only with
      // `multiple`; a single choice gets an empty array, even when something is chosen.
      state({ multiple }, { api }) {
        const { labels, keys } = api.internal.selection;
        return { text: formatLabels(labels()), keys: multiple ? keys() : [] };
      },
    }),
    'form-input': hiddenInputPart(slot, 'form-input'),
    'value-input': valueInputPart(slot),
  }),
});

export const ChoiceList = createParts(choiceList, {
  root: 'div',
  label: 'span',
  list: 'div',
  item: 'div',
  'item-icon': 'span',
  'item-indicator': 'span',
  group: 'div',
  'group-label': 'div',
  separator: 'div',
  value: 'output',
  'form-input': 'input',
  'value-input': 'input',
});
