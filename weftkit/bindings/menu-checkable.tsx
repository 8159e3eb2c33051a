/** Items of a menu that are on or off, and items of which one is chosen. */
import { useId } from 'react';
import type { PartProps } from '#weftkit/bindings/create-parts.tsx';
import { useFeaturePart } from '#weftkit/bindings/menu-feature.ts';
import { sharesProps, useAround } from '#weftkit/bindings/scope.tsx';
import { menuCheckable } from '#weftkit/core/components/menu/checkable-parts.ts';
import { menu } from '#weftkit/core/components/menu/menu.ts';

type Slots = typeof menuCheckable.slots;

// Runs once, on import. These are the slots whose props `useAround` reads further down; nothing
// asks for those of the indicator.
for (const slot of ['radio-group', 'checkbox-item', 'radio-item']) sharesProps(menu, slot);

type MenuCheckboxItemProps = PartProps<Slots, 'checkbox-item', 'div'>;

export function MenuCheckboxItem({
  value,
  label,
  disabled,
  checked,
  defaultChecked,
  closeOnSelect,
  onCheckedChange,
  ...props
}: MenuCheckboxItemProps) {
  // What is named here goes to the menu, and the rest to the element. A new option of the slot
  // must be added in both lists, or it ends up among the props of the element.
  const item = { value, label, disabled, checked, defaultChecked, closeOnSelect, onCheckedChange };
  return useFeaturePart(menuCheckable, 'checkbox-item', item, props);
}

type MenuRadioGroupProps = PartProps<Slots, 'radio-group', 'div'> & {
  readonly name?: string | undefined;
};

export function MenuRadioGroup({
  name,
  value,
  defaultValue,
  onValueChange,
  ...props
}: MenuRadioGroupProps) {
  const id = `weftkit-${useId()}`;
  // A given `name` becomes the id as it is, so groups of the same name in a menu also share their
  // id.
  const group = { id: name ?? id, value, defaultValue, onValueChange };
  return useFeaturePart(menuCheckable, 'radio-group', group, props);
}

/** The name of the radio group around. */
export const useRadioGroup = () => useAround(menu, 'radio-group')?.id as string | undefined;

type MenuRadioItemProps = Omit<PartProps<Slots, 'radio-item', 'div'>, 'group'>;

export function MenuRadioItem({
  value,
  label,
  disabled,
  closeOnSelect,
  ...props
}: MenuRadioItemProps) {
  const group = useRadioGroup();
  if (group === undefined) {
    throw new Error('<MenuRadioItem> must be used inside <MenuRadioGroup>.');
  }
  // The group is part of the id, so the same value may stand in two groups: `large` in the group
  // `size` becomes `size:large`.
  const item = { id: `${group}:${value}`, group, value, label, disabled, closeOnSelect };
  return useFeaturePart(menuCheckable, 'radio-item', item, props);
}

type MenuItemIndicatorProps = Omit<
  PartProps<Slots, 'item-indicator', 'span'>,
  'item' | 'itemKey' | 'group'
>;

/** Shows that the item around is on, or chosen. */
export function MenuItemIndicator({ keepMounted, ...props }: MenuItemIndicatorProps) {
  const id = `weftkit-${useId()}`;
  const item = useItemAround();
  // An indicator has nothing to show by itself: its state is looked up by the slot and key of the
  // item around.
  if (!item) {
    throw new Error('<MenuItemIndicator> must be used inside a checkbox or radio item.');
  }
  const indicator = { ...item, id, keepMounted };
  return useFeaturePart(menuCheckable, 'item-indicator', indicator, props, 'span');
}

function useItemAround() {
  // Both hooks run before the first return, since React needs the same hooks in the same order on
  // each render.
  const checkbox = useAround(menu, 'checkbox-item');
  const radio = useAround(menu, 'radio-item');
  // A checkbox is known by its value, a radio item by its full id such as `size:large`, because
  // its value alone may occur in several groups. Inside neither, the result is falsy and the
  // caller throws.
  if (checkbox) return { item: 'checkbox-item', itemKey: String(checkbox.value) };
  return radio && { item: 'radio-item', itemKey: String(radio.id), group: String(radio.group) };
}
