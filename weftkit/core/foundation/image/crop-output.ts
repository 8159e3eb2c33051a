import { type Crop, shownSize } from '#weftkit/core/foundation/image/crop.ts';

/**
 * Draws what a crop selects into a PNG file, whose longer side has at most `maxSize` pixels. What is
 * transparent stays so.
 */
export async function cropToFile(
  image: HTMLImageElement,
  crop: Crop,
  { name, maxSize = 512 }: { readonly name: string; readonly maxSize?: number },
): Promise<File> {
  // A picture that was only measured so far is drawn as nothing.
  await image.decode();
  const { naturalWidth: width, naturalHeight: height } = image;
  const shown = shownSize({ width, height }, crop);
  const scale = Math.min(1, maxSize / Math.max(crop.width, crop.height));
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(crop.width * scale));
  canvas.height = Math.max(1, Math.round(crop.height * scale));
  const context = canvas.getContext('2d');
  if (!context) throw new Error('This page has no room to draw in');

  context.imageSmoothingQuality = 'high';
  context.scale(canvas.width / crop.width, canvas.height / crop.height);
  context.translate(shown.width / 2 - crop.x, shown.height / 2 - crop.y);
  context.scale(crop.flipX ? -1 : 1, crop.flipY ? -1 : 1);
  context.rotate((crop.rotation * Math.PI) / 180);
  context.drawImage(image, -width / 2, -height / 2);

  const blob = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/png'));
  if (!blob) throw new Error(`"${name}" can't be written as a picture`);
  return new File([blob], name, { type: 'image/png' });
}
