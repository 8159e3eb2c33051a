/** What the checkbox items and the radio groups of a menu hold. */
import type { MenuApi, MenuState } from '#weftkit/core/components/menu/menu-types.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import {
  type ChangeDetails,
  createDetails,
  withSource,
} from '#weftkit/core/foundation/kernel/details.ts';
import { changeSource } from '#weftkit/core/foundation/kernel/modality.ts';

type RadioGroupProps = {
  readonly value?: string;
  readonly defaultValue?: string;
  readonly onValueChange?: (value: string, details: ChangeDetails) => void;
};

/** Where the state holds the choice of a radio group. */
export const radioKey = (group: string) => `radio:${group}`;

/** The items without an owner who holds their value leave it to the menu. */
export function createMenuValues(
  { store, props }: Pick<PrimitiveContext<object, MenuState>, 'store' | 'props'>,
  root: () => MenuApi,
) {
  // Copies the record instead of changing it, so the other items and groups keep their values and
  // readers see a new object.
  const hold = (name: string, value: boolean | string) =>
    store.set({ values: { ...store.get().values, [name]: value } });
  const groupProps = (group: string): RadioGroupProps => props('radio-group', group) ?? {};

  const values: Pick<MenuApi, 'checkboxValue' | 'radioValue' | 'setCheckbox' | 'setRadio'> = {
    // The owner's `checked` comes first, then what the menu holds, then the default. A held false
    // survives `defaultChecked: true`, because `??` passes over only null and undefined.
    checkboxValue: ({ value, checked, defaultChecked = false }) =>
      checked ?? !!(store.get().values[value] ?? defaultChecked),
    radioValue(group) {
      const { value, defaultValue = null } = groupProps(group);
      return value ?? ((store.get().values[radioKey(group)] ?? defaultValue) as string | null);
    },

    // The item's own owner is asked before the one at the root of the tree, and a refusal by the
    // first means the second never hears of it.
    setCheckbox(item, event, reason = 'item-press') {
      const { value } = item;
      const next = !values.checkboxValue(item);
      const { onCheckedChange } = root().internal.options();
      const changes =
        asks(item.onCheckedChange, next, { reason, event }) &&
        asks(onCheckedChange, next, { reason, event, value });
      // With `checked` given, nothing is held: the result is still true, but the item changes only
      // when its owner passes a new `checked`.
      if (changes && item.checked === undefined) hold(value, next);
      return changes;
    },
    setRadio(group, value, event, reason = 'item-press') {
      // Choosing the current radio item again neither clears it nor calls an owner.
      if (values.radioValue(group) === value) return false;
      const own = groupProps(group);
      const { onValueChange } = root().internal.options();
      const changes =
        asks(own.onValueChange, value, { reason, event }) &&
        asks(onValueChange, value, { reason, event, group });
      if (changes && own.value === undefined) hold(radioKey(group), value);
      return changes;
    },
  };
  return values;
}

/** Tells an owner of a change, who may refuse it. */
function asks<Value, Given extends { readonly reason: string; readonly event?: Event }>(
  owner: ((value: Value, details: Given & ChangeDetails) => void) | undefined,
  value: Value,
  given: Given,
) {
  // `canceled` is read as soon as the callback returns, so an owner has to refuse synchronously. A
  // missing owner refuses nothing.
  const source = changeSource(given.reason, given.event);
  const details = createDetails(given, source);
  withSource(source, () => owner?.(value, details));
  return !details.canceled;
}
