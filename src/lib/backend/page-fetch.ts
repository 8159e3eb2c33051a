/** The page's requests. What it still saves as it goes would be cut off with it, so that outlives it. */
import type { PageLeaving } from '#app/leaving-page.ts';

/** Letters. Browsers send 64 KiB for a page that is gone, and refuse more. */
const MAX_LAST = 20_000;

let isWatching = false;
let leaving: PageLeaving | undefined;

function watchLeaving() {
  isWatching = true;
  addEventListener('pagehide', (event) => (leaving = event), { capture: true });
  addEventListener('pageshow', () => (leaving = undefined));
}

export function pageFetch(address: string, options?: RequestInit): Promise<Response> {
  if (!isWatching) watchLeaving();
  const body = options?.body;
  const keepalive = leaving && typeof body === 'string' && body.length < MAX_LAST;
  const answer = fetch(address, keepalive ? { ...options, keepalive } : options);
  leaving?.waitUntil?.(answer);
  return answer;
}
