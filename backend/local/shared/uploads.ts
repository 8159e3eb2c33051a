import { randomUUID } from 'node:crypto';
import type { Backend, Call } from '#backend/local/shared/backend.ts';
import { sees } from '#backend/local/shared/rights.ts';
import type { Upload } from '#backend/local/storage/rows.ts';
import type { MessageFile } from '#backend/records/message.ts';
import { isTooLarge, readPictureSize } from '#common/picture-size.ts';

/**
 * Answers what to keep in the records: the file is there before anything tells of it.
 *
 * A picture that would stop whoever draws it is a file like any other.
 */
export async function storeUpload(
  { files }: Backend,
  { bytes, ...fields }: Omit<Upload, 'key' | 'size'> & { bytes: Buffer },
): Promise<Upload> {
  const isPicture = fields.type.startsWith('image/');
  const upload = {
    ...fields,
    ...(isPicture && isTooLarge(bytes) && { type: 'application/octet-stream' }),
    ...(isPicture && readPictureSize(bytes)),
    key: randomUUID(),
    size: bytes.length,
  };
  await files.write(upload.key, bytes);
  return upload;
}

/** Removes uploads, but for those that a message or picture still shows. */
export function dropUploads({ tables, files, records }: Backend, keys: string[]) {
  if (!keys.length) return;
  const shown = new Set([
    ...[...tables.messages.values()].flatMap((row) => row.files.map((file) => file.key)),
    ...[...tables.accounts.values()].map(({ avatar }) => uploadKey(avatar)),
    ...[...tables.servers.values()].flatMap(({ icon, banner }) => [icon, banner].map(uploadKey)),
    ...[...tables.emoji.values()].map(({ url }) => uploadKey(url)),
  ]);
  for (const key of keys) {
    if (shown.has(key) || !tables.uploads.delete(key)) continue;
    records.onceSaved(() => void files.remove(key));
  }
}

/** The same for pictures, by their addresses. */
export function dropPictures(backend: Backend, addresses: (string | null)[]) {
  dropUploads(
    backend,
    addresses.flatMap((address) => uploadKey(address) ?? []),
  );
}

/** Which upload an address leads to. */
const uploadKey = (address: string | null): string | undefined =>
  /^\/api\/uploads\/([^/]+)/.exec(address ?? '')?.[1];

export const uploadUrl = ({ key }: Upload, name = 'picture'): string =>
  `/api/uploads/${key}/${encodeURIComponent(name)}`;

/** An upload as a file of a message. */
export function messageFile(
  upload: Upload,
  { name, ...sides }: Pick<MessageFile, 'name' | 'width' | 'height'>,
): MessageFile {
  const { key, type, size, width, height } = upload;
  // Only a page knows whether a camera was held upright, but not every page tells the truth.
  const isTrue =
    width === undefined ||
    (sides.width === width && sides.height === height) ||
    (sides.width === height && sides.height === width);
  const measured = isTrue ? sides : { width, height };
  return { key, name, url: uploadUrl(upload, name), type, size, ...measured };
}

/** A file is seen by its owner, and by those who can read a message that has it. */
export function seesUpload({ me, tables }: Call, { key, owner_id, open }: Upload): boolean {
  if (owner_id === me._id || open) return true;
  const found = tables.messages.find(
    (row) => !row.removed_at && shows(row, key) && sees(tables, me._id, row.channel_id),
  );
  return found !== undefined;
}

const shows = ({ files }: { files: MessageFile[] }, key: string) =>
  files.some((file) => file.key === key);
