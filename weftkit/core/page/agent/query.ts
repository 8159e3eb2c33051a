/** Answers a question about the page without touching it. */
import type {
  AgentComponent,
  AgentItem,
  AgentQuery,
} from '#weftkit/core/page/agent/agent-types.ts';
import { textOrName } from '#weftkit/core/page/agent/buttons.ts';
import { describe, type Found } from '#weftkit/core/page/agent/describe.ts';
import { dataOf } from '#weftkit/core/page/agent/items.ts';
import { itemsOf } from '#weftkit/core/page/agent/list-items.ts';
import {
  cut,
  find,
  isKind,
  StepError,
  scan,
  stillThere,
  titleOf,
} from '#weftkit/core/page/agent/lookup.ts';
import { allNamed } from '#weftkit/core/page/agent/named-elements.ts';
import { actionsOf } from '#weftkit/core/page/agent/operations.ts';
import { inPieces } from '#weftkit/core/page/agent/slices.ts';
import { fold, hasWords, wordsOf } from '#weftkit/core/page/agent/words.ts';
import { offPage } from '#weftkit/core/page/observe/registry.ts';

/**
 * Answers a query by scanning the page in pieces and describing what fits, without opening or
 * changing a component. ask settles which inputs count, then takes one of two ways: within leads
 * to a single list and its items, while text and kind go through search, which compares names
 * first and items second. When a text finds nothing that is still on the page, components holding
 * a button of that name come first in the answer. A StepError on either way becomes an error
 * field. This limit applies to the items told for one component.
 */
const ITEMS_TOLD = 50;

export async function ask(
  input: AgentQuery,
): Promise<AgentComponent[] | { readonly error: string }> {
  const [text, within, kind] = [input.text, input.within, input.kind].map(givenText);
  if (!text && !within && !kind) {
    return { error: 'query takes text, within or kind. snapshot lists everything.' };
  }
  // The scan gives way to other tasks between pieces, so the page can change before it ends; hence
  // the pass through stillThere.
  const found = stillThere(await inPieces(scan()));
  try {
    // within takes precedence, and kind plays no part once it is given.
    if (within) return [inList(find(found, within), text)];
    const named = search(found, text, kind);
    // Results that have left the page don't count as found: if there are only those, buttons are
    // still searched, and they follow.
    const isThere = !text || named.some(({ offPage }) => !offPage);
    return cut(isThere ? named : [...(await holding(found, text, kind)), ...named]);
  } catch (failure) {
    if (failure instanceof StepError) return { error: failure.message };
    throw failure;
  }
}

/**
 * An empty string counts as not given, so { text: '' } is answered like {}.
 */
const givenText = (given: unknown) => (typeof given === 'string' && given ? given : undefined);

function inList(list: Found, text: string | undefined): AgentComponent {
  const { entry, instance } = list;
  const described = describe(list);
  const items = itemsOf(list);
  const actions = actionsOf(entry, instance);
  // Judged before the text filters anything: a list with items of which none match comes back
  // empty, without the note.
  const opensForItems =
    !items.length &&
    instance.get().open === false &&
    actions.includes('setOpen') &&
    actions.includes('setValue');
  return {
    ...described,
    ...told(text ? items.filter((item) => matches(item, text)) : items),
    ...(opensForItems && {
      note: `Its items show while it's open. act's setValue takes an item's label and opens ${entry.ref} to find it.`,
    }),
  };
}

/** What holds a button of that name: a toolbar, a menu, a board. */
async function holding(page: readonly Found[], name: string, kind: string | undefined) {
  // Keyed by the component, so two matching buttons in one toolbar give one entry with both texts.
  const buttons = new Map<Found, string[]>();
  for (const { found, element } of await inPieces(allNamed(page, { name, loosely: true }))) {
    if (kind && !isKind(found.entry.component, kind)) continue;
    buttons.set(found, [...(buttons.get(found) ?? []), textOrName(element)]);
  }
  return [...buttons].map(([found, names]) => ({ ...describe(found), buttons: names }));
}

function search(found: readonly Found[], text: string | undefined, kind: string | undefined) {
  // A text of punctuation alone becomes a single blank, which hasWords refuses, so it names no
  // component.
  const words = text && wordsOf(text);
  const isSought = (component: string) => !kind || isKind(component, kind);
  const isNamed = (one: { label?: string | undefined; row?: string | undefined }) =>
    !words || hasWords(titleOf(one), words);

  const components: AgentComponent[] = [];
  for (const one of found) {
    if (!isSought(one.entry.component)) continue;
    if (isNamed(one.entry)) {
      components.push(describe(one));
    } else if (text) {
      // itemsOf steps in only when dataOf gives null or undefined; an empty list from the data
      // stands.
      const all = dataOf(one.entry, one.instance) ?? itemsOf(one);
      const items = all.filter((item) => matches(item, text));
      if (items.length) components.push({ ...describe(one), ...told(items) });
    }
  }
  const gone = [...offPage.values()].filter((one) => isSought(one.component) && isNamed(one));
  return [...components, ...gone];
}

/**
 * Of 60 items it tells 50 and sets more to 10; with 50 or fewer, more is absent.
 */
const told = (items: readonly AgentItem[]) => ({
  items: items.slice(0, ITEMS_TOLD),
  ...(items.length > ITEMS_TOLD && { more: items.length - ITEMS_TOLD }),
});

/** Anywhere in it: people write the beginning of what they look for. */
function matches({ label, value }: AgentItem, text: string) {
  // Part of a word is enough here: "Ger" finds "Germany", which the whole-word comparison would
  // miss.
  const needle = fold(text);
  return fold(label).includes(needle) || fold(value).includes(needle);
}
