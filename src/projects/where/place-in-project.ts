/** Where the person is in each project, for as long as the page lives. */
import { createReleases, type Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import { keepEqual } from '#realtime/keep-equal.ts';
import { sockets } from '#src/lib/backend/link.ts';
import { usePicked } from '#src/lib/use-picked.ts';
import {
  putTicketInHistory,
  ticketInHistory,
  watchTicketInHistory,
} from '#src/projects/where/ticket-in-history.ts';
import { START, type Where } from '#src/projects/where/where.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace } from '#src/workspace/place.ts';

const watchers = createWatchers();
const places = new Map<string, Where>();

export function getWhere(groupId: string): Where {
  const held = places.get(groupId) ?? START;
  const where = keepEqual(held, { ...held, ticket: ticketInHistory(groupId) });
  places.set(groupId, where);
  return where;
}

/**
 * Leads somewhere else in the project that is open.
 *
 * ```ts
 * moveIn(groupId, (where) => openChat(where, threadId));
 * ```
 */
export function moveIn(groupId: string, step: Step, options?: { replace?: boolean }) {
  const next = step(getWhere(groupId));
  places.set(groupId, next);
  putTicketInHistory(groupId, next.ticket, options);
  watchers.notify();
}

type Step = (where: Where) => Where;

/** Opens a project, or stays in it, and leads to a place in it. */
export function openProject({ room, groupId }: { room: string; groupId: string }, step: Step) {
  const isElsewhere = getPlace().cid !== groupId;
  openPlace({ room, channelId: groupId }, { closeSearch: true });
  // Going back leads out again, in one step.
  moveIn(groupId, step, { replace: isElsewhere });
}

function subscribe(notify: () => void): Release {
  const releases = createReleases();
  releases.add(watchers.add(notify));
  releases.add(watchTicketInHistory(notify));
  return releases.release;
}

export const useWhere = <Part>(groupId: string, pick: (where: Where) => Part): Part =>
  usePicked(subscribe, () => getWhere(groupId), pick);

sockets.onAccountChange(() => {
  places.clear();
  watchers.notify();
});
