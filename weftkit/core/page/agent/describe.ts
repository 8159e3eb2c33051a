/** A component in plain words and values, as a model reads it. */
import { partState } from '#weftkit/core/foundation/kernel/attributes.ts';
import type { PrimitiveInstance } from '#weftkit/core/foundation/kernel/definition.ts';
import type { AgentComponent, AgentItem } from '#weftkit/core/page/agent/agent-types.ts';
import {
  buttonsOf,
  isComponentDisabled,
  ownButton,
  rootOf,
  textOrName,
  toastButtons,
  triggersOf,
} from '#weftkit/core/page/agent/buttons.ts';
import { confirmOf, textOf } from '#weftkit/core/page/agent/guard.ts';
import { dataOf, renderedItems } from '#weftkit/core/page/agent/items.ts';
import { actionsOf } from '#weftkit/core/page/agent/operations.ts';
import {
  type BoundPart,
  REDACTED,
  type RegistryEntry,
  redact,
  stateKeys,
} from '#weftkit/core/page/observe/registry.ts';

/** A component as a look at the page finds it. */
export type Found = {
  /**
   * The parts are those bound when the component was looked at, while the instance answers with
   * its present state. After a wait, `stillThere` fetches the parts anew.
   */
  readonly entry: RegistryEntry;
  readonly instance: PrimitiveInstance;
  readonly parts: readonly BoundPart[];
};

/**
 * These are read from the state first and from the root part second, and told only where they hold
 * something and the state's own keys haven't told them.
 */
const SHOWN = [
  'min',
  'max',
  'step',
  'placeholder',
  'query',
  'multiple',
  'required',
  'errors',
] as const;

// More would crowd out the rest of the page; a question brings them.
const FEW_ITEMS = 10;

export function describe({ entry, instance, parts }: Found): AgentComponent {
  const state = instance.get();
  const actions = actionsOf(entry, instance);
  const isOpen = state.open === true;
  // Keys that the state doesn't have are dropped here, or the loop below would tell them as null.
  const keys = stateKeys(entry, state).filter((key) => Object.hasOwn(state, key));
  const root = rootOf(parts);
  const rootState = root ? partState(root) : {};
  const items = itemsShown({ entry, instance, parts });
  // Slots are matched by a piece of their name, so any slot containing "title", "description" or
  // "error" adds its text. An error's text may quote the value, so a secret component's is
  // redacted.
  const texts = parts.flatMap(({ slot, el }) => {
    if (!/title|description|error/.test(slot)) return [];
    const text = textOf(el);
    return text ? [entry.secret && slot.includes('error') ? REDACTED : text] : [];
  });
  // Only parts without a key count: a sentence on a single item mustn't speak for the whole
  // component.
  const confirm = confirmOf(parts.filter(({ key }) => !key).map(({ el }) => el));

  const hasButtons =
    isOpen || parts.some(({ slot }) => slot === 'button') || toastButtons(parts).length > 0;
  const inside = hasButtons ? buttonsOf(parts) : [];
  const triggers = isOpen ? [] : triggersOf(parts);
  // A closed component with triggers tells those instead of its inner buttons. `presses` below
  // still goes by the inner ones.
  const buttons = triggers.length ? triggers : inside;

  const disabled = isComponentDisabled(state, parts);
  // Pressing is offered in three cases: there are inner buttons, it opens but takes no value, or
  // it has no actions at all but a button of its own. A list that takes a value isn't pressable
  // merely because it opens.
  const presses =
    inside.length > 0 ||
    (actions.includes('setOpen') && !actions.includes('setValue')) ||
    (!actions.length && ownButton(parts) !== undefined);

  const told: Record<string, unknown> = {};
  for (const key of keys) told[key] = plain(redact(entry, state[key] ?? null));
  // A value that can't be set and that no state key tells would otherwise go unmentioned.
  if (!keys.length && Object.hasOwn(state, 'value') && !actions.includes('setValue')) {
    told.value = plain(redact(entry, state.value ?? null));
  }
  for (const key of SHOWN) {
    const value = state[key] ?? rootState[key];
    if (isNothing(value) || Object.hasOwn(told, key)) continue;
    if (key === 'query') told.query = redact(entry, value);
    else if (key === 'errors' && entry.secret && Array.isArray(value))
      told.errors = value.map(() => REDACTED);
    else told[key] = plain(value);
  }
  if (state.pending === true) told.pending = true;
  if (state.error) told.error = entry.secret ? REDACTED : messageOf(state.error);

  // Later spreads win over earlier ones, so a state key called `items` gives way to the item list
  // when that has any, and a state key called `label` replaces the entry's label. A disabled
  // component offers no actions but still tells its buttons.
  return {
    ref: entry.ref,
    component: entry.component,
    actions: disabled ? [] : [...actions, ...(presses ? ['press'] : [])],
    ...(entry.label !== undefined && { label: entry.label }),
    ...(entry.row !== undefined && { row: entry.row }),
    ...told,
    ...(items.length > 0 && { items }),
    ...(texts.length > 0 && { text: texts }),
    ...(confirm !== undefined && { confirm: entry.secret ? REDACTED : confirm }),
    ...(buttons.length > 0 && { buttons: buttons.map(textOrName) }),
    ...(disabled && { disabled }),
  };
}

/** Its items, where they're few or in sight. */
export function itemsShown({ entry, instance, parts }: Found): AgentItem[] {
  const actions = actionsOf(entry, instance);
  if (!actions.includes('setValue') && !entry.definition.agent?.items) return [];
  // What can be opened is told by its data alone. Rendered items are told however many there are,
  // but data of eleven or more gives an empty list, not a cut one.
  const rendered = actions.includes('setOpen') ? [] : renderedItems(parts);
  if (rendered.length) return rendered;
  const data = dataOf(entry, instance) ?? [];
  return data.length <= FEW_ITEMS ? data : [];
}

/** What ends a list that was cut. */
export const moreOf = (more: number): AgentComponent => ({
  ref: 'more',
  component: 'more',
  more,
  use: 'query',
  actions: [],
});

export const messageOf = (error: unknown) =>
  error instanceof Error ? error.message : String(error);

function isNothing(value: unknown) {
  // Zero isn't nothing, so a `min` of 0 is told, while empty texts, lists and objects are left
  // out.
  if (value === undefined || value === null || value === '' || value === false) return true;
  return typeof value === 'object' && Object.keys(value).length === 0;
}

/** A value that can be written down, whatever the page's author put there. */
function plain(value: unknown): unknown {
  // JSON would drop a function and throw on a bigint, so both become text first.
  if (typeof value === 'function' || typeof value === 'bigint') return String(value);
  if (typeof value !== 'object' || value === null) return value;
  try {
    // The round trip gives a copy that shares nothing with the page's state; a Date in it becomes
    // its ISO text.
    return JSON.parse(JSON.stringify(value));
  } catch {
    // It holds itself, or something that can't be told.
    return String(value);
  }
}
