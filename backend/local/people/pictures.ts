/** Pictures of people and servers, which everybody may see. */
import type { Call } from '#backend/local/shared/backend.ts';
import { notFound, Refusal } from '#backend/local/shared/refusal.ts';
import { uploadUrl } from '#backend/local/shared/uploads.ts';
import { isHeavy } from '#common/picture-size.ts';

const MAX_BYTES = 8 * 1024 * 1024;
const PICTURE = /^image\/(png|jpeg|gif|webp|avif)$/;

/** Shows one of the person's own uploads to everybody. Answers its address. */
export function openPicture({ me, tables }: Call, key: string): string {
  const upload = tables.uploads.get(key);
  if (upload?.owner_id !== me._id) throw notFound('picture');
  if (!PICTURE.test(upload.type)) {
    throw new Refusal(400, 'NO_PICTURE', 'Pick a PNG, JPEG, GIF, WebP or AVIF picture.');
  }
  if (upload.size > MAX_BYTES) throw new Refusal(413, 'TOO_BIG', 'Pick an image up to 8 MB.');
  const { width = 0, height = 0 } = upload;
  // Many of these stand in one window.
  if (isHeavy({ width, height })) {
    throw new Refusal(413, 'TOO_BIG', 'Pick an image up to 4096 pixels wide and high.');
  }
  return uploadUrl(tables.uploads.patch(key, { open: true }));
}
