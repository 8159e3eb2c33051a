import { useEffect } from 'react';
import type { Release } from '#common/releases.ts';
import { sockets, streamStatus } from '#src/lib/backend/link.ts';
import { type Surrounding, watchHope } from '#src/lib/live-guard/use-keep-trying.ts';

const AGAIN_MS = 2_000;

/**
 * Fetches pictures again that didn't come. The browser never does that by itself: a face that was asked
 * for in a moment without network would be missing for as long as it shows.
 */
export function useLostPictures() {
  useEffect(() => fetchLostPictures({ ...sockets, streamStatus }), []);
}

/** Each once soon, and then whenever there is new hope: some are gone for good. */
export function fetchLostPictures({ clock, ...surrounding }: Surrounding): Release {
  const lost = new Set<HTMLImageElement>();
  const tried = new WeakSet<HTMLImageElement>();
  let cancel: Release | undefined;

  function fetchAgain() {
    cancel?.();
    cancel = undefined;
    const images = [...lost];
    lost.clear();
    for (const image of images) {
      const { src } = image;
      // The same address once more has the browser begin anew.
      if (image.isConnected) image.src = src;
    }
  }
  function onError({ target }: Event) {
    if (!(target instanceof HTMLImageElement)) return;
    lost.add(target);
    if (tried.has(target)) return;
    tried.add(target);
    cancel ??= clock.after(AGAIN_MS, fetchAgain);
  }

  // Only the image itself hears of it, and who listens on the way there.
  document.addEventListener('error', onError, true);
  const forget = watchHope(surrounding, fetchAgain);
  return () => {
    document.removeEventListener('error', onError, true);
    forget();
    cancel?.();
  };
}
