import type { Clock } from '#realtime/clock.ts';
import { inTime } from '#realtime/in-time.ts';
import type { Fetch } from '#realtime/rpc.ts';
import { withBody } from '#realtime/with-body.ts';
import type { Address } from '#src/lib/backend/address.ts';
import { plainError } from '#src/lib/backend/failures.ts';

/** After this long without an answer a message counts as lost. */
export const SEND_GIVE_UP_MS = 15_000;

/**
 * The same for all else, which may have to ask other services first. A dialog that waits for an answer
 * lets nobody out until then.
 */
const GIVE_UP_MS = 60_000;

/**
 * The request function under every procedure call: it knows the backend's address, words what got no
 * answer, and makes the answer's upload addresses whole.
 */
export function createRequest(fetch: Fetch, address: Address, clock: Clock): Fetch {
  async function ask(path: string, options: RequestInit) {
    const response = await fetch(address.backendUrl(path), options);
    if (!response.headers.get('content-type')?.includes('json')) return response;

    // Read here, so that an answer which breaks off counts as none.
    return withBody(response, address.wholeUploads(await response.text()));
  }

  return async function absolutize(path, options = {}) {
    const patience = path.endsWith('/rpc/messages.send') ? SEND_GIVE_UP_MS : GIVE_UP_MS;
    const send = (signal: AbortSignal) => ask(path, { ...options, signal });
    try {
      return await inTime(clock, patience, send, options.signal);
    } catch (error) {
      throw plainError(error);
    }
  };
}
