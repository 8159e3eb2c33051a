/** Hears the back gesture of touch systems, which closes what is on top before it leaves the page. */
import { lastEscape } from '#weftkit/core/foundation/popups/layers/layers.ts';

// The browser turns an Escape into the same request, after the key was dealt with.
const SAME_KEY_MS = 100;

export function watchClose(close: () => void) {
  // Elsewhere only Escape makes such requests, and that belongs to the stack of popups.
  if (!('CloseWatcher' in window) || !/Android/.test(navigator.userAgent)) return () => {};
  let watcher: CloseWatcher;
  const start = () => {
    watcher = new CloseWatcher();
    watcher.onclose = () => {
      // One hears a single request, and the popup may refuse.
      start();
      if (performance.now() - lastEscape() >= SAME_KEY_MS) close();
    };
  };
  start();
  return () => watcher.destroy();
}
