import type { Platform } from '#app/platform/platform.ts';
import type { TokenKeeper } from '#app/session/token.ts';
import { wait } from '#realtime/clock.ts';
import { askControl } from '#realtime/live-control.ts';
import type { Fetch } from '#realtime/rpc.ts';

const EVERY_MS = 5_000;

/**
 * Asks the backend in the page's place whether it still knows the page's live stream. A request of the
 * page wakes half of the browser, and this one would be nearly all that a window does which nobody touches.
 */
export function createStreamWatch(
  time: Platform['time'],
  backend: string,
  token: TokenKeeper,
  fetch: Fetch,
) {
  const options = {
    url: `${backend}/live`,
    fetch,
    clock: time,
    headers: () => ({ authorization: `Bearer ${token.read()}` }),
  };
  let watched: string | undefined;

  async function isKnown(connectionId: string) {
    const operations = [{ kind: 'unsubscribe' as const, id: 'known' }];
    const answer = await askControl(options, { connectionId, operations }).catch(() => undefined);
    return answer?.ok;
  }

  /** Resolves once the backend says anything else than yes, or nothing, or the page has another stream. */
  return async function watchStream(connectionId: string) {
    watched = connectionId;
    while ((await isKnown(connectionId)) && watched === connectionId) await wait(time, EVERY_MS);
  };
}
