/** The controls that bots changed carry their names, until the person has kept or undone that. */
import { elementOf } from '#weftkit/core/page/observe/observe.ts';

const MARK = 'data-bot-changed';

/** By who may take the change back: a suggestion, or the one undo. */
const groups = new Map<string, { readonly bots: string; readonly refs: ReadonlySet<string> }>();

export function mark(group: string, refs: Iterable<string>, bots: string) {
  unmark(group);
  const marked = new Set(refs);
  groups.set(group, { bots, refs: marked });
  for (const ref of marked) elementOf(ref)?.setAttribute(MARK, bots);
}

export function unmark(group: string) {
  const refs = groups.get(group)?.refs ?? [];
  groups.delete(group);
  for (const ref of refs) show(ref);
}

/** The person has changed it since. */
export function unmarkControl(ref: string) {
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
