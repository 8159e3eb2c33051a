/**
 * Shows pictures smaller that would hold up the page, wherever they stand.
 *
 * The backend gives them to nobody who would draw them as they are. So each begins as one that fails, and
 * only then is fetched and made smaller beside the page.
 */
import { useEffect } from 'react';
import { isLight } from '#common/picture-size.ts';
import type { Release } from '#common/releases.ts';
import { backendUrl } from '#src/lib/backend/link.ts';
import { shrinkPicture } from '#storybook/src/lib/small-pictures/shrink-picture.ts';

/** As wide as most windows. */
const WIDTH = 2_560;

/** Nearly all pictures tell their size within these. */
const HEAD_BYTES = 2 ** 18;

export function useHeavyPictures() {
  useEffect(showHeavyPictures, []);
}

export function showHeavyPictures(): Release {
  const end = new AbortController();

  function onError(event: Event) {
    const { target: image, isTrusted } = event;
    // Our own word that it failed is for the others.
    if (!isTrusted || !(image instanceof HTMLImageElement)) return;
    if (!image.src.startsWith(backendUrl('/api/uploads/'))) return;
    event.stopImmediatePropagation();
    const { src } = image;
    void makeSmall(src, end.signal).then((small) => {
      if (end.signal.aborted || image.src !== src) return;
      if (!small) return image.dispatchEvent(new Event('error'));
      const address = URL.createObjectURL(small);
      image.addEventListener('load', () => URL.revokeObjectURL(address), { once: true });
      image.src = address;
    });
  }

  // Before anybody who would put something else in its place.
  document.addEventListener('error', onError, { capture: true, signal: end.signal });
  return () => end.abort();
}

/** Nothing for one that failed for another reason. */
async function makeSmall(src: string, signal: AbortSignal): Promise<Blob | undefined> {
  try {
    const response = await fetch(src, { signal });
    if (!response.ok) return;
    const picture = await response.blob();
    // All of a large file would hold up the page; who makes it smaller reads the rest.
    const head = await picture.slice(0, HEAD_BYTES).arrayBuffer();
    if (isLight(new Uint8Array(head))) return;
    return await shrinkPicture(picture, WIDTH);
  } catch {
    // Without network, say. Whoever fetches lost pictures again goes on from there.
  }
}
