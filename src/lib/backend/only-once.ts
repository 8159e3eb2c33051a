import type { Fetch } from '#realtime/rpc.ts';
import { newClientKey } from '#src/lib/backend/client-key.ts';

/**
 * Marks each request, so that the backend does it once.
 *
 * Browsers send one again by themselves when a connection that was kept is cut before the answer. The
 * mark stands in the type of the content: for a header of its own the browser would ask for leave that
 * a backend may not give, and for an address of its own it would ask each time.
 */
export const onlyOnce =
  (fetch: Fetch): Fetch =>
  (address, options = {}) => {
    const headers = new Headers(options.headers);
    headers.set('content-type', `${headers.get('content-type')}; once=${newClientKey()}`);
    return fetch(address, { ...options, headers });
  };
