/** Finds components on the page by the words that a person would use. */
import type { AgentComponent } from '#weftkit/core/page/agent/agent-types.ts';
import { isShown, ownButton, soleTrigger, textOrName } from '#weftkit/core/page/agent/buttons.ts';
import { describe, type Found, itemsShown, moreOf } from '#weftkit/core/page/agent/describe.ts';
import { textOf } from '#weftkit/core/page/agent/guard.ts';
import { can } from '#weftkit/core/page/agent/operations.ts';
import { adoptPlain, isPlain } from '#weftkit/core/page/agent/plain-elements.ts';
import type { Work } from '#weftkit/core/page/agent/slices.ts';
import { fold, hasWords, wordsOf } from '#weftkit/core/page/agent/words.ts';
import { placesOf } from '#weftkit/core/page/observe/labels.ts';
import {
  bound,
  entries,
  offPage,
  type RegistryEntry,
  remember,
  retire,
} from '#weftkit/core/page/observe/registry.ts';

const LIST_LENGTH = 100;
const LABELS_TOLD = 30;
const BESIDE_LENGTH = 80;

/** Why a step or a question came to nothing, told so that the next one may succeed. */
export class StepError extends Error {}

/** Nothing has that name, which somebody else may know better. */
export class NothingNamed extends StepError {}

/** Every component that shows and isn't off limits. */
export function* scan(): Work<Found[]> {
  yield* adoptPlain();
  const found: Found[] = [];
  for (const entry of [...entries.values()]) {
    const seen = look(entry);
    if (seen) found.push(seen);
    yield;
  }
  return found;
}

/** What is there by now: looking through a large page takes a while, in which parts come and go. */
export const stillThere = (found: readonly Found[]): Found[] =>
  found.flatMap(({ entry, instance }) => {
    const parts = bound(instance);
    return parts.length ? [{ entry, instance, parts }] : [];
  });

/** One component as it is now, if it shows. */
export function look(entry: RegistryEntry): Found | undefined {
  const instance = entry.instance.deref();
  if (!instance) {
    retire(entry);
    return undefined;
  }
  if (entry.definition.agent?.shown?.(instance.get()) === false) return undefined;
  const parts = bound(instance);
  // What doesn't show is looked at once it does: names cost more than all the rest.
  if (!parts.some(({ el }) => isShown(el))) return undefined;
  remember(entry, parts);
  return entry.offLimits ? undefined : { entry, instance, parts };
}

export function* list(): Work<AgentComponent[]> {
  const found = yield* scan();
  const owned = new Set<Element>();
  for (const { entry, parts } of found) {
    if (entry.component !== 'tooltip') for (const { el } of parts) owned.add(el);
  }
  const components: AgentComponent[] = [];
  for (const seen of found) {
    for (const one of stillThere([seen]))
      if (!isMereTooltip(one, owned)) components.push(describe(one));
    yield;
  }
  return cut([...components, ...offPage.values()]);
}

/** Popups that are open stay in a list that is cut. */
export function cut(components: AgentComponent[]): AgentComponent[] {
  if (components.length <= LIST_LENGTH) return components;
  const kept = new Set(components.filter((component) => component.open === true));
  for (const component of components) {
    if (kept.size >= LIST_LENGTH) break;
    kept.add(component);
  }
  return [
    ...components.filter((component) => kept.has(component)),
    moreOf(components.length - kept.size),
  ];
}

/** The one component that `ref` names, for an action and, with "press", for a button's text. */
export function find(
  found: readonly Found[],
  ref: string,
  action?: string,
  buttonText?: string,
): Found {
  const exact = found.find(({ entry }) => entry.ref === ref);
  if (exact) return exact;

  const needle = fold(ref.trim());
  const words = wordsOf(ref);
  const tiers = [
    (one: Found) => isNamed(one.entry, needle, words),
    (one: Found) => itemsShown(one).some(({ label }) => fold(label) === needle),
    ({ entry }: Found) => isKind(fold(entry.component), needle),
  ];
  // Behind an open dialog lies what nobody means, unless it's all there is.
  const within = found.filter(({ parts }) => !parts.every(({ el }) => el.closest('[inert]')));
  const isExact = ({ entry }: Found) => fold(entry.label ?? '') === needle;
  const plain = within.filter(({ instance }) => isPlain(instance));
  const namesPlain = plain.some(isExact);
  for (const [tier, matches] of tiers.entries()) {
    const candidates = within.filter((one) => !plain.includes(one) && matches(one));
    // What only has the word among others gives way to what is called just so.
    const givesWay = tier === 0 && namesPlain && !candidates.some(isExact);
    if (candidates.length && !givesWay) return choose(candidates, ref, needle, action, buttonText);
  }
  const simple = plain.filter(namesPlain ? isExact : ({ entry }) => isNamed(entry, needle, words));
  if (simple.length) return choose(simple, ref, needle, action, buttonText);
  const behind = found.find(({ entry }) => fold(entry.label ?? '') === needle);
  if (behind) return behind;
  const isFenced = [...entries.values()].some(
    (entry) => entry.offLimits && isNamed(entry, needle, words),
  );
  if (isFenced) throw new StepError(`"${ref}" isn't available to agents here. Ask the person.`);
  throw new NothingNamed(`No component "${ref}" on the page. ${labelsOn(within)}`);
}

export const isKind = (component: string, kind: string) =>
  component === kind || component.endsWith(`-${kind}`);

/** By its label, or by words of its label and its row. */
export const isNamed = ({ label, row }: RegistryEntry, needle: string, words: string) =>
  (label !== undefined && fold(label) === needle) || hasWords(titleOf({ label, row }), words);

export const titleOf = ({ label, row }: { label?: string | undefined; row?: string | undefined }) =>
  [label, row].filter(Boolean).join(' ');

function choose(
  all: readonly Found[],
  ref: string,
  needle: string,
  action: string | undefined,
  buttonText: string | undefined,
): Found {
  const able = action ? all.filter(({ entry, instance }) => can(entry, instance, action)) : all;
  const candidates = able.length ? able : all;
  if (candidates[0] && candidates.length === 1) return candidates[0];

  const open = candidates.filter(({ instance }) => instance.get().open === true);
  const exact = candidates.filter(({ entry }) => fold(entry.label ?? '') === needle);
  const isMixed = exact.length > 0 && exact.length < candidates.length;
  if (open[0] && open.length === 1 && !isMixed) return open[0];

  const chosen =
    (action === 'press' && buttonOrPopup(candidates, buttonText)) ||
    // Others only have the word among theirs, as a text about it does.
    (exact.length === 1 && exact[0]);
  if (chosen) return chosen;
  throw severalNamed(
    ref,
    all.map((found) => ({ found })),
  );
}

type Candidate = {
  readonly found: Found;
  readonly element?: HTMLElement | undefined;
  /** Whether its component's ref alone would name something else of it. */
  readonly isPart?: boolean;
};

/** Tells how each can be named alone. */
export function severalNamed(name: string, all: readonly Candidate[]) {
  const elements = all.map(({ found, element }) => element ?? found.parts[0]?.el);
  const titles = all.map(({ found, element, isPart }) => {
    const { ref, label, row } = found.entry;
    const own = isPart && element ? `"${textOrName(element)}" in ${ref}` : ref;
    return { own, title: [label, row && `(${row})`].filter(Boolean).join(' ') };
  });
  const places = elements.map((element) => element && placesOf(element)[0]);
  const names = titles.map(({ own, title }, index) => {
    const alike = titles.flatMap((other, at) => (other.title === title && at !== index ? at : []));
    const place = places[index];
    const isThere = alike.some((at) => places[at] === place);
    const where = isThere ? `beside "${textBeside(elements, index)}"` : place && `in ${place}`;
    return [own, title, alike.length > 0 && where].filter(Boolean).join(' ');
  });
  return new StepError(
    `"${name}" names ${all.length} components: ${names.join(', ')}. Use a ref. A page tells them apart with a word in one label the other lacks, like a verb or the row's name.`,
  );
}

/** What stands around one of them, and around none of the others. */
function textBeside(elements: readonly (Element | undefined)[], index: number) {
  const own = elements[index];
  let around = own;
  while (
    around?.parentElement &&
    !elements.some((other) => other !== own && around?.parentElement?.contains(other ?? null))
  ) {
    around = around.parentElement;
  }
  return around && own ? textOf(around, [own]).slice(0, BESIDE_LENGTH) : '';
}

/** A menu and the button that opens it have one name: the wanted button tells which is meant. */
function buttonOrPopup(candidates: readonly Found[], text: string | undefined) {
  const buttons = candidates.filter(({ parts }) => ownButton(parts));
  const button = buttons[0];
  const element = button && ownButton(button.parts);
  if (!element || buttons.length !== 1) return undefined;
  const popups = candidates.filter((one) => one !== button);
  if (!popups.every(({ parts }) => soleTrigger(parts) === element)) return undefined;
  if (text === undefined || fold(textOrName(element)) === fold(text)) return button;
  return popups.length === 1 ? popups[0] : undefined;
}

function labelsOn(found: readonly Found[]) {
  const labels = new Set(found.flatMap(({ entry }) => entry.label ?? []));
  const holders = found.flatMap((one) => {
    const { entry, instance } = one;
    if (!entry.definition.agent?.reveals) return [];
    const { value } = instance.get();
    const hidden = itemsShown(one).filter((item) => item.value !== value);
    if (!hidden.length) return [];
    const names = hidden.map(({ label }) => label).join(', ');
    return [`${entry.label ?? entry.component} (${entry.ref}): ${names}`];
  });
  const told = [...labels].slice(0, LABELS_TOLD).join(', ') || 'none';
  const behind = holders.length
    ? ` It may be behind one of these, which a step can open first: ${holders.join('; ')}.`
    : '';
  return `Its labels: ${told}.${behind}`;
}

/** A closed tooltip says what the component under it is called, which that one says itself. */
function isMereTooltip({ entry, instance, parts }: Found, owned: ReadonlySet<Element>) {
  if (entry.component !== 'tooltip' || instance.get().open === true) return false;
  const trigger = parts.find(({ slot }) => slot === 'trigger')?.el;
  return (
    trigger !== undefined &&
    (owned.has(trigger) || [...trigger.querySelectorAll('*')].some((inner) => owned.has(inner)))
  );
}
