import type { Clock } from '#realtime/clock.ts';
import { liveTopics, type SessionIds } from '#realtime/live-topics.ts';
import { createQueryStore } from '#realtime/query-store.ts';
import { createClient, createRpc, type Fetch } from '#realtime/rpc.ts';
import type { Surroundings } from '#realtime/surroundings.ts';
import { createAddress } from '#src/lib/backend/address.ts';
import { createRequest } from '#src/lib/backend/request.ts';

/** What lies outside the link. Tests bring their own. */
export type Platform = {
  fetch: Fetch;
  clock: Clock;
  surroundings: Surroundings;
};

const NOBODY: SessionIds = { profile: '', auth: '', name: '', audiences: [] };

/** Everything between one page and the backend. */
export function createLink({ fetch, clock, surroundings }: Platform) {
  const address = createAddress();
  const request = createRequest(fetch, address, clock);
  const ids = NOBODY;

  const live = createQueryStore({
    client: createClient('', { fetch: request }),
    transport: { subscribe: async () => () => {}, onReconnect: () => () => {} },
    topics: (name, input) => liveTopics(name, input, ids),
    clock,
    surroundings,
    onError: (failure, topic) => console.error(`[live] ${topic}`, failure),
  });

  return { address, live, rpc: createRpc({ fetch: request }) };
}
