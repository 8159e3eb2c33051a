/**
 * What a person could press or write in, and a bot wouldn't reach that has nothing but words: each by its
 * name, with what the bot hears instead. Nothing is pressed.
 */
import { isTypingIn } from '#weftkit/core/foundation/kernel/typing.ts';
import { textOrName } from '#weftkit/core/page/agent/buttons.ts';
import { describe, messageOf } from '#weftkit/core/page/agent/describe.ts';
import { scan } from '#weftkit/core/page/agent/lookup.ts';
import { perform } from '#weftkit/core/page/agent/perform.ts';
import { ask } from '#weftkit/core/page/agent/query.ts';
import { atOnce } from '#weftkit/core/page/agent/slices.ts';
import { nameOf, placesOf } from '#weftkit/core/page/observe/labels.ts';
import { elementsOf } from '#weftkit/core/page/observe/registry.ts';

const ROLES =
  'button checkbox combobox gridcell link menuitem menuitemcheckbox menuitemradio option radio searchbox slider spinbutton switch tab textbox treeitem';
const WORKED = [
  'a[href], button, summary, select, textarea, input:not([type=hidden], [type=file])',
  '[contenteditable]:not([contenteditable=false])',
  ...ROLES.split(' ').map((role) => `[role=${role}]`),
].join();
const KEPT_OUT = [
  '[data-agent-hidden], [inert], [aria-hidden=true], :disabled, [aria-disabled=true]',
  // Several people write in it at once; who has only words writes in its source.
  '[role=textbox][aria-label=Description]',
].join();

/** What has opened over the page, and comes first for whoever names something. */
const OPENED = ':is([role=dialog], [role=menu]):not([inert])';

type Page = Parameters<typeof perform>[2];

type Worked = {
  readonly element: HTMLElement;
  readonly name: string;
  /** What lies around it, where that has a name. */
  readonly place: string;
  readonly told: string;
};

/** Knows what it has looked at before. `rest` resolves once the page has come to rest. */
export function watchReach(rest: () => Promise<void>) {
  const seen = new WeakSet<Element>();
  const known = new Set<string>();
  return async (): Promise<string[]> => {
    const fresh = underOwnName(worked().filter((element) => !seen.has(element)));
    for (const element of fresh) seen.add(element);
    const unknown = fresh.map(nameThem).filter(({ told }) => !known.has(told));
    for (const { told } of unknown) known.add(told);
    const missing = (await missedOf(unknown)).map(({ element }) => element);
    if (!missing.length) return [];
    // What only seemed so while the page changed.
    await rest();
    const left = worked().filter((element) => missing.includes(element));
    return (await missedOf(left.map(nameThem))).map(({ told, problem }) => `${told}: ${problem}`);
  };
}

const worked = () =>
  [...document.querySelectorAll<HTMLElement>(WORKED)].filter(
    (element) =>
      element.checkVisibility({ visibilityProperty: true, contentVisibilityAuto: true }) &&
      !element.closest(KEPT_OUT),
  );

/** Without those whose name something that lies open has, too: they have their turn once that is closed. */
function underOwnName(elements: readonly HTMLElement[]) {
  const opened = [...document.querySelectorAll(OPENED)];
  const taken = new Map(
    opened.flatMap((popup) =>
      [...popup.querySelectorAll<HTMLElement>(WORKED)].map((each) => [nameOf(each), popup]),
    ),
  );
  return elements.filter((element) => taken.get(nameOf(element))?.contains(element) ?? true);
}

function nameThem(element: HTMLElement): Worked {
  const name = nameOf(element);
  const [place = ''] = placesOf(element);
  return {
    element,
    name,
    place,
    told: `${element.role ?? element.localName} "${name}" in "${place}"`,
  };
}

async function missedOf(elements: readonly Worked[]) {
  const page = atOnce(scan());
  const missing: (Worked & { problem: string })[] = [];
  const listed = page.map(describe).flatMap(({ label, buttons = [], items = [] }) => {
    return [label, ...buttons, ...items.map((item) => item.label)];
  });
  for (const one of elements) {
    const { element, name } = one;
    const isListed = [name, textOrName(element)].some((own) => listed.includes(own));
    const problem = !name
      ? `No name: ${element.outerHTML}`
      : ((await missed(page, one)) ??
        (isListed || (await isFound(name)) ? '' : 'Nothing tells of it.'));
    if (problem) missing.push({ ...one, problem });
  }
  return missing;
}

/** Long lists tell of an item only once they are asked for it. */
async function isFound(text: string) {
  const found = await ask({ text });
  return Array.isArray(found) && found.length > 0;
}

async function missed(page: Page, { element, name, place }: Worked): Promise<string | undefined> {
  if (isTypingIn(element) || element.role === 'slider') {
    const { reached, error } = await reachedBy(page, {
      ref: name,
      action: 'setValue',
      args: ['1'],
    });
    // It may take no 1, and says so itself.
    const refused = /^(?!").*\b(c\d+)\b/s.exec(error)?.[1] ?? '';
    const all = [reached, ...elementsOf(refused)];
    return all.some((one) => one?.contains(element)) ? undefined : error;
  }
  const { reached, error } = await reachedBy(page, { ref: name });
  if (reached === element) return undefined;
  const told = readTold(error);
  const own = told.filter(({ rest }) => told.filter((other) => other.rest === rest).length === 1);
  for (const step of [...own, { ref: place, args: [name] }]) {
    if ((await reachedBy(page, step)).reached === element) return undefined;
  }
  return error || `It is ${reached?.outerHTML}`;
}

/** What the bot hears of several with one name: how to reach each, and the rest, which tells them apart. */
function readTold(error: string) {
  const [, several = ''] = /^".*?" names \d+ components: (.*)\. Use a ref/s.exec(error) ?? [];
  return several.split(/, (?=c\d+|"[^"]*" in c\d+)/).map((one) => {
    const [start = '', button, ref = ''] = /^(?:"([^"]*)" in )?(c\d+)/.exec(one) ?? [];
    return { ref, args: button ? [button] : [], rest: one.slice(start.length) };
  });
}

async function reachedBy(
  page: Page,
  step: { ref: string; action?: string; args?: readonly unknown[] },
) {
  let reached: Element | undefined;
  const allow = (_: unknown, { element }: { element?: Element }) => {
    reached = element;
    return false;
  };
  try {
    await perform({ action: 'press', ...step }, { timeout: 10_000, allow }, page);
    return { reached, error: '' };
  } catch (error) {
    return { reached, error: messageOf(error) };
  }
}
