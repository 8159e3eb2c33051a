/*
 * Runs in a worker: takes one picture and a width per message, and answers with a smaller WebP or
 * with undefined.
 */
import { isTooLarge, LIGHT_PIXELS, readPictureSize } from '#common/picture-size.ts';

type Wish = { picture: Blob; width: number };

async function shrink({ picture, width }: Wish): Promise<Blob | undefined> {
  const bytes = new Uint8Array(await picture.arrayBuffer());
  const own = readPictureSize(bytes);
  if (!own || isTooLarge(bytes)) return;
  // A very high one would still be large.
  const part = Math.min(1, width / own.width, Math.sqrt(LIGHT_PIXELS / (own.width * own.height)));
  // A picture one pixel wide and very high would round down to 0, which can't be drawn. Only the
  // width is given, so the height follows in proportion.
  const resizeWidth = Math.max(1, Math.floor(own.width * part));
  const small = await createImageBitmap(picture, { resizeWidth, resizeQuality: 'medium' });
  const canvas = new OffscreenCanvas(small.width, small.height);
  canvas.getContext('bitmaprenderer')?.transferFromImageBitmap(small);
  return canvas.convertToBlob({ type: 'image/webp' });
}

// A failure is answered too, since the page waits for a message before it ends the worker.
addEventListener('message', async ({ data }: MessageEvent<Wish>) => {
  // One that can't be drawn is none.
  postMessage(await shrink(data).catch(() => undefined));
});
