import { systemClock } from '#realtime/clock.ts';
import { live } from '#src/lib/backend/link.ts';
import { usePicked } from '#src/lib/use-picked.ts';
import { ticketChanges } from '#src/projects/changes/changes.ts';
import { createProjectStore, type ProjectStore } from '#src/projects/project-store.ts';
import type { ProjectView } from '#src/projects/project-view.ts';
import { getPlace, watchPlace } from '#src/workspace/place.ts';

/** Those that somebody watches. */
const stores = new Map<string, ProjectStore>();

const channelOf = (groupId: string) =>
  getPlace().server?.channels.find(({ _id }) => _id === groupId);

function storeOf(groupId: string): ProjectStore {
  const held = stores.get(groupId);
  if (held) return held;
  const store = createProjectStore({
    query: live.query('projects.get', { groupId }),
    changes: ticketChanges,
    name: {
      get: () => channelOf(groupId)?.name ?? '',
      watch: watchPlace,
    },
    isLoose: () => !!channelOf(groupId)?.bot_cards,
    clock: systemClock,
    onIdle() {
      if (stores.get(groupId) === store) stores.delete(groupId);
    },
  });
  stores.set(groupId, store);
  return store;
}

/** For what is done, not drawn. */
export const getProject = (groupId: string): ProjectView => storeOf(groupId).get();

/** Asks again, and resolves when the answer is in. */
export const refetchProject = (groupId: string): Promise<void> => storeOf(groupId).refetch();

/**
 * What `pick` takes of a project; its caller is drawn again only when that changes.
 *
 * ```ts
 * const waiting = useProject(groupId, (project) => project.waiting());
 * ```
 */
export function useProject<Part>(groupId: string, pick: (project: ProjectView) => Part): Part {
  const store = storeOf(groupId);
  return usePicked(store.subscribe, store.get, pick);
}

/** Whether the person may change what the project holds. */
export const useIsEditable = (groupId: string): boolean =>
  useProject(groupId, ({ isEditable }) => isEditable);
