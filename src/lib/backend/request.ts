import type { Clock } from '#realtime/clock.ts';
import type { Fetch } from '#realtime/rpc.ts';
import type { Address } from '#src/lib/backend/address.ts';
import { plainError } from '#src/lib/backend/failures.ts';

/** After this long without an answer a message counts as lost. */
export const SEND_GIVE_UP_MS = 15_000;

/**
 * The request function under every procedure call: it knows the backend's address, words what got no
 * answer, and makes the answer's upload addresses whole.
 */
export function createRequest(fetch: Fetch, address: Address, clock: Clock): Fetch {
  return async function absolutize(path, options = {}) {
    const giveUp = path.endsWith('/rpc/messages.send')
      ? deadline(clock, SEND_GIVE_UP_MS, options.signal)
      : undefined;
    try {
      const response = await fetch(address.backendUrl(path), {
        ...options,
        ...(giveUp && { signal: giveUp.signal }),
      });
      if (!response.headers.get('content-type')?.includes('json')) return response;

      // Read here, so that an answer which breaks off counts as none.
      const body = address.wholeUploads(await response.text());
      const headers = new Headers(response.headers);
      headers.delete('content-length');
      headers.delete('content-encoding');
      const { status, statusText } = response;
      return new Response(body || null, { status, statusText, headers });
    } catch (error) {
      throw plainError(error);
    } finally {
      giveUp?.release();
    }
  };
}

/** A signal that fires when the time is over, or with the caller's own. */
function deadline(clock: Clock, ms: number, own?: AbortSignal | null) {
  const late = new AbortController();
  const release = clock.after(ms, () =>
    late.abort(new DOMException('No answer in time', 'TimeoutError')),
  );
  return { signal: own ? AbortSignal.any([own, late.signal]) : late.signal, release };
}
