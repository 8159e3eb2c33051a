import { createReleases, type Release } from '#common/releases.ts';
import type { QueryStore } from '#realtime/query-store.ts';

/** Watches the signed-in person and every room that they are in, as these change. */
export function followRooms(live: QueryStore, watchGroups: (groups: string[]) => Release): Release {
  const releases = createReleases();
  const person = live.query('users.current');
  const servers = live.query('servers.list');
  const conversations = live.query('dms.list');
  let followed = '';
  let unwatch: Release | undefined;

  function follow() {
    const id = person.getSnapshot().data?.id;
    const groups = id
      ? [
          `user:${id}`,
          ...(servers.getSnapshot().data ?? []).map((server) => `room:${server._id}`),
          ...(conversations.getSnapshot().data ?? []).map((dm) => `room:dm:${dm.id}`),
        ].sort()
      : [];
    const next = groups.join('\n');
    if (next === followed) return;
    followed = next;
    // The new ones first: a room in both is never let go.
    const former = unwatch;
    unwatch = groups.length ? watchGroups(groups) : undefined;
    former?.();
  }

  for (const query of [person, servers, conversations]) releases.add(query.subscribe(follow));
  follow();
  releases.add(() => unwatch?.());
  return releases.release;
}
