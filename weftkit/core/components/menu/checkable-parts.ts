/** Items that are on or off, and items of which one is chosen. */
import { bindEntry, groupLabelledBy, itemsSkip } from '#weftkit/core/components/menu/menu-parts.ts';
import type {
  CheckboxProps,
  MenuApi,
  MenuState,
} from '#weftkit/core/components/menu/menu-types.ts';
import { radioKey } from '#weftkit/core/components/menu/menu-values.ts';
import { checkedAttrs, idPart } from '#weftkit/core/foundation/kernel/attributes.ts';
import type { ChangeDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import type { Attributes, SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import { animateIn } from '#weftkit/core/foundation/motion/transitions.ts';

type RadioProps = {
  readonly group: string;
  readonly value: string;
  readonly disabled?: boolean | undefined;
  readonly closeOnSelect?: boolean | undefined;
};

/**
 * An indicator can't see the item around it, so it is told where to look: `item` and `itemKey`
 * find the item's props, and `group` decides whether its state is read as a radio or as a
 * checkbox.
 */
type IndicatorProps = {
  /** The slot and the key of the item it stands in. */
  readonly item: string;
  readonly itemKey: string;
  /** The radio group of that item. */
  readonly group?: string | undefined;
};

function toggleCheckbox(menu: MenuApi, item: CheckboxProps, event: Event) {
  if (item.disabled) return;
  // The menu closes only if `setCheckbox` reports success; otherwise it stays open, even with
  // `closeOnSelect`.
  if (menu.setCheckbox(item, event) && item.closeOnSelect) menu.action(undefined, event);
}

function selectRadio(menu: MenuApi, item: RadioProps, event: Event) {
  const { group, value, disabled, closeOnSelect } = item;
  if (disabled) return;
  // Picking the radio that is already chosen skips `setRadio`, so no change is reported, but it
  // still counts as a choice and closes the menu where `closeOnSelect` asks for it.
  const isChosen = menu.radioValue(group) === value || menu.setRadio(group, value, event);
  if (isChosen && closeOnSelect) menu.action(undefined, event);
}

function indicatorState(menu: MenuApi, { item, itemKey, group }: IndicatorProps) {
  const props = menu.itemProps(item, itemKey);
  // While no props are found for the item, the indicator counts as off and enabled, and is not
  // present unless it is kept mounted.
  if (!props) return { checked: false, disabled: false };
  const checked =
    group === undefined
      ? menu.checkboxValue(props as CheckboxProps)
      : menu.radioValue(group) === props.value;
  return { checked, disabled: !!props.disabled };
}

const checkableAttrs = (checked: boolean, disabled: boolean | undefined): Attributes => ({
  tabindex: '-1',
  'aria-checked': String(checked),
  'aria-disabled': disabled ? 'true' : undefined,
  'data-disabled': disabled ? '' : undefined,
  ...checkedAttrs(checked),
});

/**
 * Returns what it is given; it is there so that the slots below are checked against the menu's
 * state and api.
 */
const slot: SlotMaker<MenuState, MenuApi> = (given) => given;
/**
 * Spread first in each `selects`, so that entries written after it, such as `highlighted`, replace
 * the ones from here.
 */
const skips = { ...itemsSkip, pending: [], error: [], apple: [] } as const;

export const menuCheckable = {
  slots: {
    'checkbox-item': slot({
      role: 'menuitemcheckbox',
      focus: 'roving',
      props: {
        value: { kind: 'string', required: true },
        label: 'string',
        disabled: 'boolean',
        checked: 'boolean',
        defaultChecked: 'boolean',
        closeOnSelect: 'boolean',
        onCheckedChange: typed<(checked: boolean, details: ChangeDetails) => void>('callback'),
      },
      selects: { ...skips, highlighted: ({ key }) => [key], values: ({ key }) => [key] },
      state: ({ highlighted }, { key, props, api }) => ({
        highlighted: highlighted === key,
        disabled: !!props.disabled,
        checked: api.checkboxValue(props),
      }),
      attrs: (_state, { id, key, props, api }) => ({
        id: `${id}-item-${idPart(key)}`,
        ...checkableAttrs(api.checkboxValue(props), props.disabled),
      }),
      on: { pointermove: (event, { el, api }) => api.internal.hoverItem(el, event) },
      // A press on the element comes in here, and a choice made through the menu's entry comes in
      // by `activate` below. Both end in the same function, so the two ways can't differ in what
      // they check or when they close.
      press: ({ api, props }, event) => toggleCheckbox(api, props, event),
      bind: (element, part) =>
        bindEntry(element, part, {
          key: part.key,
          kind: 'checkbox',
          // Reads `part.props` at the time of the choice rather than when the item was bound.
          activate: (event) => toggleCheckbox(part.api, part.props, event),
        }),
    }),

    'radio-group': slot({
      role: 'group',
      props: {
        id: 'id',
        value: 'string',
        defaultValue: 'string',
        onValueChange: typed<(value: string, details: ChangeDetails) => void>('callback'),
      },
      selects: {
        ...skips,
        highlighted: [],
        // A group's value is filed under `radioKey` of its name, a checkbox's under the item's own
        // key; the radio items and indicators below must use the same key to hear of a change.
        values: ({ key }) => [radioKey(key)],
        groupLabels: ({ key }) => [key],
      },
      state: (_state, { key, api }) => ({ value: api.radioValue(key) }),
      attrs: (state, { id, key }) => ({ 'aria-labelledby': groupLabelledBy(state, id, key) }),
    }),
    'radio-item': slot({
      role: 'menuitemradio',
      focus: 'roving',
      props: {
        // Its value with the group's name: other groups may have the same values.
        id: 'id',
        group: { kind: 'string', required: true },
        value: { kind: 'string', required: true },
        label: 'string',
        disabled: 'boolean',
        closeOnSelect: 'boolean',
      },
      selects: {
        ...skips,
        highlighted: ({ key }) => [key],
        // Listens to the group and not to the item: when the choice goes from "small" to "large",
        // the item "small" has to be redrawn too, though nobody pressed it.
        values: ({ props }) => [radioKey(props.group)],
      },
      state: ({ highlighted }, { key, props, api }) => ({
        highlighted: highlighted === key,
        disabled: !!props.disabled,
        checked: api.radioValue(props.group) === props.value,
      }),
      // The id carries group and value, as the value alone may repeat. With "large" in the groups
      // "text" and "icons", the two ids differ in their group part.
      attrs: (_state, { id, props, api }) => ({
        id: `${id}-item-${idPart(props.group)}-${idPart(props.value)}`,
        ...checkableAttrs(api.radioValue(props.group) === props.value, props.disabled),
      }),
      on: { pointermove: (event, { el, api }) => api.internal.hoverItem(el, event) },
      press: ({ api, props }, event) => selectRadio(api, props, event),
      bind: (element, part) =>
        bindEntry(element, part, {
          key: part.key,
          kind: 'radio',
          // The same function as for a press, so a radio that is already chosen acts alike by key
          // and by pointer.
          activate: (event) => selectRadio(part.api, part.props, event),
        }),
    }),

    'item-indicator': slot({
      props: {
        id: 'id',
        item: { kind: 'string', required: true },
        itemKey: { kind: 'string', required: true },
        group: 'string',
        keepMounted: 'boolean',
      },
      selects: {
        ...skips,
        highlighted: [],
        // Follows the one value that decides the mark: the checkbox's own, or that of the whole
        // radio group.
        values: ({ props }) => [props.group === undefined ? props.itemKey : radioKey(props.group)],
      },
      state: (_state, { props, api }) => indicatorState(api, props),
      // An indicator normally exists only while its item is checked. With `keepMounted` it stays,
      // and `checkedAttrs` tells the two states apart for styling.
      present: (_state, { props, api }) =>
        !!props.keepMounted || indicatorState(api, props).checked,
      attrs(_state, { props, api }) {
        const { checked, disabled } = indicatorState(api, props);
        return {
          'aria-hidden': 'true',
          'data-disabled': disabled ? '' : undefined,
          ...checkedAttrs(checked),
        };
      },
      // A kept indicator can be bound while its item is off, and then there is nothing to animate
      // in.
      bind: (element, { props, api }) => indicatorState(api, props).checked && animateIn(element),
    }),
  },
};
