/**
 * The open ticket stands in the window's history, so that going back closes it. Nothing else of a
 * project does.
 */

import { createReleases, type Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';

type HistoryState = { projectTicket?: { group: string; id: string } } | null;

const changes = createWatchers();

const withTicket = (group: string, id: string | undefined) => {
  const { projectTicket: _, ...state }: NonNullable<HistoryState> = history.state ?? {};
  return id === undefined ? state : { ...state, projectTicket: { group, id } };
};

export function ticketInHistory(group: string): string | undefined {
  const { projectTicket } = (history.state as HistoryState) ?? {};
  return projectTicket?.group === group ? projectTicket.id : undefined;
}

/** As a step of its own, or as a part of the one that led here. */
export function putTicketInHistory(
  group: string,
  id: string | undefined,
  { replace = false }: { replace?: boolean } = {},
) {
  if (ticketInHistory(group) === id) return;
  const state = withTicket(group, id);
  if (replace) history.replaceState(state, '');
  else history.pushState(state, '');
  changes.notify();
}

export function watchTicketInHistory(notify: () => void): Release {
  const releases = createReleases();
  releases.add(changes.add(notify));
  addEventListener('popstate', notify);
  releases.add(() => removeEventListener('popstate', notify));
  return releases.release;
}
