export type ImageStatus = 'idle' | 'loading' | 'loaded' | 'error';

/** How far an image has come; one without a source will never show. */
export function imageStatus(image: HTMLImageElement): Exclude<ImageStatus, 'idle'> {
  if (!image.getAttribute('src') && !image.getAttribute('srcset')) return 'error';
  if (!image.complete) return 'loading';
  return image.naturalWidth > 0 ? 'loaded' : 'error';
}
