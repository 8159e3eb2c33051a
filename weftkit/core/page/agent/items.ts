/** What a component offers to choose from, by its data or by what it shows. */
import { isDisabledElement } from '#weftkit/core/foundation/forms/disabled.ts';
import type { PrimitiveInstance } from '#weftkit/core/foundation/kernel/definition.ts';
import { isRecord } from '#weftkit/core/foundation/kernel/equality.ts';
import type { AgentItem } from '#weftkit/core/page/agent/agent-types.ts';
import { textOf } from '#weftkit/core/page/agent/guard.ts';
import { nameOf } from '#weftkit/core/page/observe/labels.ts';
import type { RegistryEntry, SeenPart } from '#weftkit/core/page/observe/registry.ts';

/** What only a component's own parts know; each list has some of it. */
type Internal = {
  readonly keyOf?: (value: unknown) => string;
  readonly elementOf?: (key: string) => Element | undefined;
  readonly listbox?: { element(key: string): Element | undefined };
  readonly options?: () => { readonly emptyItems?: unknown; readonly allowCustomValue?: boolean };
};

const hasNoLists = (instance: PrimitiveInstance) => {
  const state = instance.get();
  return !('value' in state || 'items' in state);
};

function internalOf(instance: PrimitiveInstance): Internal {
  // Most components sleep, and have nothing to choose from.
  if (hasNoLists(instance)) return {};
  return (instance.api as { readonly internal?: Internal }).internal ?? {};
}

/**
 * Keys from data, from suggestions and from the values of rendered parts all go through this
 * function, so that they can be compared. Without one of the component's own, a text is its own
 * key and the number 3 becomes "3"; undefined, which JSON can't write, becomes an empty key.
 */
export function keyOf(instance: PrimitiveInstance): (value: unknown) => string {
  const own = internalOf(instance).keyOf;
  return own ?? ((value) => (typeof value === 'string' ? value : (JSON.stringify(value) ?? '')));
}

export function allowsCustom(instance: PrimitiveInstance) {
  return internalOf(instance).options?.().allowCustomValue ?? false;
}

/** The element that shows an item now. */
export function itemElement(
  instance: PrimitiveInstance,
  parts: readonly SeenPart[],
  key: string,
): Element | undefined {
  const { elementOf, listbox } = internalOf(instance);
  const element = elementOf?.(key) ?? listbox?.element(key);
  // The component's own lookup may return an element that has left the page; then the bound parts
  // are searched instead.
  if (element?.isConnected) return element;
  return parts.find((part) => isItem(part) && part.key === key)?.el;
}

/** The items from data, or nothing where the component has none. */
export function dataOf(
  { definition }: RegistryEntry,
  instance: PrimitiveInstance,
  disabled?: Set<string>,
): AgentItem[] | undefined {
  const { agent } = definition;
  // A reader in the definition takes precedence over the state's `items`. Undefined means that
  // there is no data, upon which `itemsOf` turns to what is rendered; an empty list is an answer
  // and stops there.
  const data = agent?.items ? agent.items(instance.api as object) : instance.get().items;
  if (!Array.isArray(data)) return undefined;
  const toKey = keyOf(instance);
  const items = fromData(data, toKey, disabled);
  const suggested = internalOf(instance).options?.().emptyItems;
  if (!Array.isArray(suggested)) return items;
  const known = new Set(items.map(({ value }) => value));
  // Suggestions follow the items, without those whose key is already among them.
  return [
    ...items,
    ...fromData(suggested, toKey, disabled).filter(({ value }) => !known.has(value)),
  ];
}

/** What a list suggests while nothing is typed, by key. */
export function suggestedKeys(instance: PrimitiveInstance): ReadonlySet<string> {
  const suggested = internalOf(instance).options?.().emptyItems;
  if (!Array.isArray(suggested)) return new Set();
  return new Set(fromData(suggested, keyOf(instance)).map(({ value }) => value));
}

/**
 * Flattens nested data into one list in reading order. Keys of disabled items are added to the
 * caller's set on the way, if one is given.
 */
function fromData(
  data: readonly unknown[],
  toKey: (value: unknown) => string,
  disabled?: Set<string>,
): AgentItem[] {
  return data.flatMap((given): AgentItem[] => {
    if (!isRecord(given)) return [{ value: toKey(given), label: String(given) }];
    const { type, value, label, items, children } = given;
    // Contents are read before the type is looked at, because a group is replaced by them: a group
    // holding A and B gives A and B, without an entry for itself. Any other item comes first, then
    // its `items`, then its `children`.
    const inner = Array.isArray(items) ? fromData(items, toKey, disabled) : [];
    if (type === 'separator') return [];
    if (type === 'group') return inner;
    const key = toKey(value);
    if (given.disabled === true) disabled?.add(key);
    const below = Array.isArray(children) ? fromData(children, toKey, disabled) : [];
    return [{ value: key, label: typeof label === 'string' ? label : '' }, ...inner, ...below];
  });
}

/** The items that it shows. */
export function renderedItems(parts: readonly SeenPart[]): AgentItem[] {
  const shown = parts.filter(isItem);
  const elements = shown.map(({ el }) => el);
  return shown.map(({ key, el }) => {
    // Where an item has a trigger with the same key, that alone names it, so the content beside
    // the trigger stays out of the label. Items nested in the text are skipped, or a parent's
    // label would include theirs. An item without text falls back to its accessible name.
    const text = parts.find((part) => part.slot === 'trigger' && part.key === key)?.el ?? el;
    const others = elements.filter((other) => other !== text && text.contains(other));
    return { value: key, label: textOf(text, others) || nameOf(text) };
  });
}

export function disabledItems(
  entry: RegistryEntry,
  instance: PrimitiveInstance,
  parts: readonly SeenPart[],
): Set<string> {
  const disabled = new Set<string>();
  // Called only to fill the set; the items it returns aren't needed.
  dataOf(entry, instance, disabled);
  const toKey = keyOf(instance);
  for (const { key, el, props } of parts.filter(isItem)) {
    if (props.disabled !== true && !isDisabledElement(el)) continue;
    // A part's key may differ from the key of its value, so the value is preferred where the part
    // has one. That way the result matches the keys from data.
    disabled.add(props.value === undefined ? key : toKey(props.value));
  }
  return disabled;
}

/**
 * A part without a key can't be told from its siblings. A root counts only as a radio, where the
 * component's root is itself the choice.
 */
const isItem = ({ slot, key, el }: SeenPart) =>
  key !== '' && (slot === 'item' || slot === 'tab' || (slot === 'root' && el.role === 'radio'));
