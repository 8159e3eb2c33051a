/** Has a new server's first screen loaded before it opens. */

import { createReleases, type Release } from '#common/releases.ts';
import { type Clock, systemClock } from '#realtime/clock.ts';
import type { Query, QueryStore } from '#realtime/query-store.ts';
import { live } from '#src/lib/backend/link.ts';
import { firstChannel } from '#src/workspace/first-channel.ts';

const WAIT_MS = 4_000;

/** As many as a conversation asks for first. */
const PAGE = 50;

type Surroundings = { store?: Pick<QueryStore, 'query'>; clock?: Clock };

/**
 * Resolves when it is loaded, or has taken too long. What was loaded is kept until the release that
 * it gives: call that once the server's screen has taken over.
 */
export async function warmServer(
  serverId: string,
  { store = live, clock = systemClock }: Surroundings = {},
): Promise<Release> {
  const releases = createReleases();
  const keep = <Data>(query: Query<Data>) =>
    new Promise<Data | undefined>((resolve) => {
      const look = () => {
        const { status, data } = query.getSnapshot();
        if (status !== 'loading') resolve(data);
      };
      releases.add(query.subscribe(look));
      look();
    });

  let late = false;
  async function load() {
    const detail = await keep(store.query('servers.get', { serverId }));
    // Nobody would release what is watched from here on.
    if (late) return;
    const first = detail && firstChannel(detail.channels);
    if (first) await keep(store.query('messages.list', { channelId: first._id, limit: PAGE }));
    void store.query('servers.list').refetch();
  }

  await new Promise<void>((resolve) => {
    const cancel = clock.after(WAIT_MS, () => {
      late = true;
      resolve();
    });
    void load().then(() => {
      cancel();
      resolve();
    });
  });
  return releases.release;
}
