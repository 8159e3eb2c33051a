/** The page's requests. What it still saves as it goes would be cut off with it, so that outlives it. */

/** Letters. Browsers send 64 KiB for a page that is gone, and refuse more. */
const MAX_LAST = 20_000;

/** Nothing before the first request. */
let isLeaving: boolean | undefined;

function watchLeaving() {
  isLeaving = false;
  addEventListener('pagehide', () => (isLeaving = true), { capture: true });
  addEventListener('pageshow', () => (isLeaving = false));
}

export function pageFetch(address: string, options?: RequestInit): Promise<Response> {
  if (isLeaving === undefined) watchLeaving();
  const body = options?.body;
  const keepalive = isLeaving && typeof body === 'string' && body.length < MAX_LAST;
  return fetch(address, keepalive ? { ...options, keepalive } : options);
}
