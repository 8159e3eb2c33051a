/**
 * What a step gives a component, in the form that the component takes.
 *
 * A model writes what it reads: an item's label for its value, "12 px" for a number. And it errs: what
 * a component's owner never expects, such as a list for a text, must not reach it.
 */
import type { AttributeParser } from '#weftkit/core/foundation/kernel/kinds.ts';
import type { AgentItem } from '#weftkit/core/page/agent/agent-types.ts';
import type { Found } from '#weftkit/core/page/agent/describe.ts';
import { fieldText } from '#weftkit/core/page/agent/field-text.ts';
import { allowsCustom, itemElement, keyOf, suggestedKeys } from '#weftkit/core/page/agent/items.ts';
import { itemsOf, type Seen } from '#weftkit/core/page/agent/list-items.ts';
import { StepError } from '#weftkit/core/page/agent/lookup.ts';
import { opens } from '#weftkit/core/page/agent/operations.ts';
import { fold } from '#weftkit/core/page/agent/words.ts';

/**
 * `args` goes to the operation as it stands. `chosen` stays empty for an action that picks no
 * item, such as a setter other than `setValue`.
 */
export type Prepared = {
  readonly args: readonly unknown[];
  /** The keys of the items that the step names. */
  readonly chosen: readonly string[];
};

/**
 * `items` may open the list, so what `seen` gives can change across a call of it. That's why
 * `seen` is called anew each time rather than kept.
 */
type Lists = {
  /** What the list showed, if it was opened for the step. */
  seen(): Seen | undefined;
  /** The items, for which a list may have to open. */
  items(chosen: readonly string[]): Promise<readonly AgentItem[]>;
};

const ITEMS_TOLD = 20;
/**
 * The actions whose first argument names an item. For others, `chosen` is empty and nothing has to
 * be shown, except for a command's `run`.
 */
const CHOOSING = new Set(['setValue', 'setChecked', 'select', 'open', 'toggle']);

/**
 * Works in a fixed order: shape the value, turn labels into keys, swap keys for the values that
 * the list holds, convert by option, then check that newly chosen items are shown. Each step
 * relies on the form that the one before it leaves, and a failure in any of them throws before
 * there are arguments to use.
 */
export async function prepareArguments(
  found: Found,
  action: string,
  given: readonly unknown[],
  lists: Lists,
): Promise<Prepared> {
  const { entry, instance } = found;
  const runs = action === 'run' && entry.component === 'command';
  const state = instance.get();
  let [first, ...rest] = given;
  if (runs) first = commandToRun(found, first);
  // Nothing given differs from a given `undefined`. An action that isn't a setter goes on without
  // arguments here, while a setter is refused by `convert`, since it has no value to set.
  if (first === undefined && !given.length) return { args: convert(found, action, []), chosen: [] };

  if (action === 'setValue') first = shaped(found, action, first);
  // Texts for other setters, such as a query, are plain texts and must not be looked up as items.
  const isChoice = !action.startsWith('set') || action === 'setValue';
  const held = heldKeys(found);
  const isClosedKind = (entry.definition.agent?.closed ?? false) && !allowsCustom(instance);
  // Whether an unknown name is an error. An empty `items` array in the state still counts as a
  // list to choose from. With no list at all there is nothing to check against, and the text
  // passes as given.
  const choosesFrom = (items: readonly AgentItem[]) =>
    items.length > 0 || Array.isArray(state.items) || opens(entry, instance);

  const toKey = keyOf(instance);
  if (isChoice && (typeof first === 'string' || isTexts(first))) {
    const texts = typeof first === 'string' ? [first] : first;
    // `setValue` may open the list to learn its items; other actions make do with what is known
    // already.
    const items = action === 'setValue' ? await lists.items([]) : itemsOf(found);
    const keys = texts.map((text) => {
      const item = itemNamed(found, items, text);
      if (item) return item.value;
      // What the component holds now stays valid even if the list no longer has it, so a multiple
      // choice can be set again with one item added.
      if (isClosedKind && choosesFrom(items) && !held.includes(text)) {
        throw new StepError(`No item "${text}" in ${nameOf(found)}. Its items: ${told(items)}.`);
      }
      return text;
    });
    // A key is a text, but the item may hold something else: for the key "3" that can be the
    // number 3, and the component has to get that one.
    const values = keys.map((key) => (items.length ? heldValue(found, lists.seen(), key) : key));
    first = typeof first === 'string' ? values[0] : values;
  } else if (action === 'setValue' && isClosedKind && first !== null) {
    // Values that aren't texts can't be labels, so they are compared by key. `null` skips this, as
    // it names no item.
    const items = await lists.items([]);
    for (const value of Array.isArray(first) ? first : [first]) {
      const key = toKey(value);
      const isKnown = held.includes(key) || items.some((item) => item.value === key);
      if (!isKnown && !itemElement(instance, found.parts, key) && choosesFrom(items)) {
        throw new StepError(`No item ${JSON.stringify(value)} in ${nameOf(found)}.`);
      }
    }
  }

  const args = convert(found, action, [first, ...rest]);
  if (!CHOOSING.has(action) && !runs) return { args, chosen: [] };
  const chosen = (Array.isArray(first) ? first : [first]).map(toKey);
  // Items that are held already needn't be on screen; the check is for those that the step adds.
  const isNew = (key: string) => !held.includes(key);
  // A list that wasn't opened so far gets its chance now, with the new keys, so that `checkShown`
  // can judge by what it showed.
  if ((action === 'setValue' || action === 'select') && !lists.seen()) {
    await lists.items(chosen.filter(isNew));
  }
  checkShown(found, lists.seen(), chosen.filter(isNew), runs);
  return { args, chosen };
}

/** The component as sentences name it. */
export const nameOf = ({ entry }: Found) => `${entry.label ?? entry.component} (${entry.ref})`;

export function heldKeys({ instance }: Found): string[] {
  const { value } = instance.get();
  if (value === null || value === undefined) return [];
  return (Array.isArray(value) ? value : [value]).map(keyOf(instance));
}

/** One value where the component holds one, a list where it holds a list, a number for a number. */
function shaped(found: Found, action: string, given: unknown): unknown {
  // A list is expected if the value is one now or `multiple` is set. So "a" becomes ["a"] and
  // `null` becomes an empty list, while for a single value ["a"] becomes "a" and ["a", "b"] fails.
  const { value, min, max, multiple } = found.instance.get();
  const isList = Array.isArray(value) || multiple === true;
  const isNumeric =
    !found.entry.definition.agent?.closed &&
    [min, max, value].some((known) => typeof known === 'number');
  // With a parser for the value, a text meant for a list is left whole, because the parser may
  // split it itself.
  const parses = typeof found.entry.definition.options?.value === 'function';
  if (isNumeric && typeof given === 'string') {
    const number = numberIn(given);
    if (number === undefined) {
      throw new StepError(`${found.entry.component} ${found.entry.ref} takes a number.`);
    }
    return isList ? [number] : number;
  }
  if (isList) {
    if (given === null) return [];
    return Array.isArray(given) || (parses && typeof given === 'string') ? given : [given];
  }
  if (!Array.isArray(given)) return given;
  if (given.length === 1) return given[0];
  throw new StepError(`${action} on ${nameOf(found)} takes one value, not ${written(given)}.`);
}

/** "12 px" is a number; "1,200" may be two. */
function numberIn(text: string) {
  // "12 px" gives "12" with " px" left over, so 12. "1,200" gives "1" with ",200" left over: a
  // separator and then a digit, so it's refused rather than read as 1. "1.2.3" fails likewise.
  const trimmed = text.trim();
  const [number] = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?/i.exec(trimmed) ?? [];
  if (!number || /^[\s,.'’]+\d/.test(trimmed.slice(number.length))) return undefined;
  return Number(number);
}

function commandToRun(found: Found, given: unknown) {
  // A given command wins over the highlighted one. A `null` highlight becomes `undefined`, so that
  // the message asks for a command instead of calling it a wrong one.
  const first = given ?? found.instance.get().highlighted ?? undefined;
  if (typeof first === 'string') return first;
  throw new StepError(
    first === undefined
      ? `Name the command to run in ${nameOf(found)}.`
      : `Name one command to run in ${nameOf(found)}, by its value or label.`,
  );
}

/** By its value, else by its label. */
export function itemNamed(found: Found, items: readonly AgentItem[], text: string) {
  // An exact value wins, even if another item has that text as its label. Labels are compared
  // folded and trimmed; two that match fail with their values listed, and none gives `undefined`.
  const exact = items.find(({ value }) => value === text);
  if (exact) return exact;
  const needle = fold(text.trim());
  const named = items.filter(({ label }) => fold(label) === needle);
  if (named.length < 2) return named[0];
  const values = named.map(({ value }) => value).join(', ');
  throw new StepError(
    `"${text}" names ${named.length} items in ${nameOf(found)}: ${values}. Use a value.`,
  );
}

/** What the list itself hands out for an item, which needn't be a text. */
function heldValue({ instance, parts }: Found, seen: Seen | undefined, key: string): unknown {
  const api = instance.api as {
    readonly internal?: {
      readonly listbox?: { find?(key: string): { value: unknown } | undefined };
    };
  };
  // The listbox's own entry comes first, then an item part, be it of the component or of the list
  // opened for the step. If neither knows the key, the key itself is the value.
  const entry = api.internal?.listbox?.find?.(key);
  if (entry) return entry.value;
  const part = [...parts, ...(seen?.parts ?? [])].find(
    (one) => one.key === key && one.slot === 'item',
  );
  return part?.props.value ?? key;
}

/**
 * A command must be shown to be run. Any other item is refused only if the list was seen and the
 * item is among the suggested keys; without a look at the list, its absence proves nothing.
 */
function checkShown(found: Found, seen: Seen | undefined, keys: readonly string[], runs: boolean) {
  const { instance, parts } = found;
  const suggested = suggestedKeys(instance);
  const isThere = (key: string) =>
    itemElement(instance, parts, key) !== undefined ||
    (seen?.parts.some((part) => part.key === key) ?? false);
  for (const key of keys) {
    if (isThere(key)) continue;
    const label = itemsOf(found).find(({ value }) => value === key)?.label || key;
    if (runs) {
      throw new StepError(
        `"${label}" isn't shown in ${nameOf(found)} now. Set the query or page that shows it, then run it.`,
      );
    }
    if (seen && suggested.has(key)) {
      throw new StepError(
        `"${label}" isn't shown in ${nameOf(found)} now. Set the query that shows it, then choose it.`,
      );
    }
  }
}

/** The first argument of a setter, by the option that it sets. */
function convert(found: Found, action: string, given: readonly unknown[]): readonly unknown[] {
  // Outside of setters every argument must be a text, a number or a boolean, so a list, an object
  // or `null` fails here. A setter keeps just its first argument.
  if (!/^set[A-Z]/.test(action)) return given.map((value) => plainly(found, action, value));
  // What may follow tells who made a change, and that's not for an agent to say.
  const value = toOption(found, action, given[0]);
  return [action === 'setValue' && typeof value === 'string' ? fieldText(found, value) : value];
}

function plainly(found: Found, action: string, given: unknown) {
  if (['string', 'number', 'boolean'].includes(typeof given)) return given;
  throw new StepError(`${action} on ${nameOf(found)} takes a text, not ${written(given)}.`);
}

function toOption(found: Found, action: string, given: unknown): unknown {
  // `setValue` gives "value": the fourth letter in lower case, then the rest.
  const key = action.charAt(3).toLowerCase() + action.slice(4);
  const { options = {} } = found.entry.definition;
  // Own options only. Otherwise `setConstructor` would find the inherited `constructor`, a
  // function, and take it for a parser.
  const option = Object.hasOwn(options, key) ? options[key] : undefined;
  const refuse = (kind: string) => {
    const value = given === undefined ? 'nothing' : written(given);
    return new StepError(`${action} on ${nameOf(found)} takes ${kind}, not ${value}.`);
  };

  if (option === 'boolean') {
    if (typeof given !== 'boolean') throw refuse('true or false');
  } else if (option === 'number') {
    // The whole text has to be a number here, so "12 px" is refused unless `shaped` took the 12
    // out for `setValue` before. A blank text is kept from `Number`, which would make it 0.
    const isText = typeof given === 'string' && given.trim() !== '';
    const number = isText ? Number(given) : given;
    if (typeof number !== 'number' || Number.isNaN(number)) throw refuse('a number');
    return number;
  } else if (given === undefined) {
    throw refuse('a value');
  } else if (option === 'list') {
    if (!isTexts(given)) throw refuse('a list of texts');
  } else if (option === 'string') {
    // A component with items or `multiple` may hold lists or values that aren't texts, so its
    // value is exempt from the text rule.
    const { items, multiple } = found.instance.get();
    const isChoice = items !== undefined || multiple !== undefined;
    if (typeof given !== 'string' && !(isChoice && key === 'value')) throw refuse('a text');
  } else if (typeof option === 'function') {
    return parsed(found, action, option as AttributeParser, given, refuse);
  }
  return given;
}

function parsed(
  found: Found,
  action: string,
  parse: AttributeParser,
  given: unknown,
  refuse: (kind: string) => StepError,
) {
  if (typeof given !== 'string') {
    const { value } = found.instance.get();
    // The parser tells nothing of its type, so it's tried on sample texts, and the results and the
    // current value show which kinds it takes. If "true" parses to `true`, a given `false` passes
    // as it is. The empty text is tried just for `null`, to see whether the parser can give that.
    const samples = [parse('1'), parse('true'), ...(given === null ? [parse('')] : []), value];
    if (isLike(samples, given)) return given;
    throw refuse(typeof parse('true') === 'boolean' ? 'true or false' : 'a text');
  }
  const value = parse(given);
  // A boolean out of a text is refused too, so "true" doesn't stand in for `true`, as with plain
  // boolean options.
  if (value === null || value === undefined || Number.isNaN(value) || typeof value === 'boolean') {
    throw new StepError(`${action} on ${nameOf(found)} takes no ${written(given)}.`);
  }
  return value;
}

/** Whether it's made of the same as one of the samples, or of what those hold. */
function isLike(samples: readonly unknown[], given: unknown) {
  // Lists are flattened by one level: with the sample [10, 50], a given [20] passes, ["a"] fails
  // by its kind, and a bare 20 needs a sample that isn't a list. An empty list passes wherever a
  // sample is a list.
  const kinds = new Set(samples.flat().map(kindOf));
  const isList = Array.isArray(given);
  return (
    samples.some((sample) => Array.isArray(sample) === isList && sample !== undefined) &&
    (isList ? given : [given]).every((item: unknown) => kinds.has(kindOf(item)))
  );
}

/**
 * `typeof null` is "object", which would let `null` pass wherever an object does.
 */
const kindOf = (value: unknown) => (value === null ? 'null' : typeof value);

/**
 * True for an empty list as well, so clearing a multiple choice takes the path of texts and looks
 * nothing up.
 */
const isTexts = (given: unknown): given is readonly string[] =>
  Array.isArray(given) && given.every((item) => typeof item === 'string');

const LONGEST = 200;

/** As JSON, and no longer than a sentence can hold. */
export function written(given: unknown) {
  // `JSON.stringify` gives `undefined` for `undefined` or a function, hence the fallback.
  const text = JSON.stringify(given) ?? String(given);
  return text.length > LONGEST ? `${text.slice(0, LONGEST)}…` : text;
}

/**
 * With 25 items, the first 20 labels and an ellipsis are told, which keeps the error short for a
 * long list.
 */
function told(items: readonly AgentItem[]) {
  const labels = items.slice(0, ITEMS_TOLD).map(({ label }) => label);
  if (items.length > ITEMS_TOLD) labels.push('…');
  return labels.join(', ') || 'none';
}
