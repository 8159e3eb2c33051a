/** The controls that bots changed carry their names, until the person has kept or undone that. */
import { screen } from '#src/bot-screen/screen.ts';
import { elementOf } from '#weftkit/core/page/observe/observe.ts';

const MARK = 'data-bot-changed';

/** By who may take the change back: a suggestion, or the one undo. */
const groups = new Map<string, { readonly bots: string; readonly refs: ReadonlySet<string> }>();

/** Only while there are some: whoever listens has every change on the page looked at. */
let stop: (() => void) | undefined;

export function mark(group: string, refs: Iterable<string>, bots: string) {
  unmark(group);
  // What the person has changed since isn't the bot's work any more.
  stop ??= screen.subscribe(({ ref, source }) => {
    if (source !== 'agent') unmarkControl(ref);
  });
  const marked = new Set(refs);
  groups.set(group, { bots, refs: marked });
  for (const ref of marked) elementOf(ref)?.setAttribute(MARK, bots);
}

export function unmark(group: string) {
  const refs = groups.get(group)?.refs ?? [];
  groups.delete(group);
  for (const ref of refs) show(ref);
  if (groups.size) return;
  stop?.();
  stop = undefined;
}

function unmarkControl(ref: string) {
  for (const [group, { bots, refs }] of groups) {
    if (refs.has(ref))
      groups.set(group, { bots, refs: new Set([...refs].filter((one) => one !== ref)) });
  }
  show(ref);
}

/** What is marked twice stays marked until both are settled. */
function show(ref: string) {
  const element = elementOf(ref);
  const other = [...groups.values()].find(({ refs }) => refs.has(ref));
  if (other) element?.setAttribute(MARK, other.bots);
  else element?.removeAttribute(MARK);
}
