import { randomUUID } from 'node:crypto';
import type { Backend, Call } from '#backend/local/shared/backend.ts';
import { sees } from '#backend/local/shared/rights.ts';
import type { Upload } from '#backend/local/storage/rows.ts';
import type { MessageFile } from '#backend/records/message.ts';

/** Answers what to keep in the records: the file is there before anything tells of it. */
export async function storeUpload(
  { files }: Backend,
  { bytes, ...fields }: Omit<Upload, 'key' | 'size'> & { bytes: Buffer },
): Promise<Upload> {
  const upload = { ...fields, key: randomUUID(), size: bytes.length };
  await files.write(upload.key, bytes);
  return upload;
}

/** An upload as a file of a message. */
export function messageFile(
  { key, type, size }: Upload,
  { name, ...sides }: Pick<MessageFile, 'name' | 'width' | 'height'>,
): MessageFile {
  const url = `/api/uploads/${key}/${encodeURIComponent(name)}`;
  return { key, name, url, type, size, ...sides };
}

/** A file is seen by its owner, and by those who can read a message that has it. */
export function seesUpload({ me, tables }: Call, { key, owner_id }: Upload): boolean {
  if (owner_id === me._id) return true;
  const shows = tables.messages.find(
    ({ files, removed_at, channel_id }) =>
      !removed_at && files.some((file) => file.key === key) && sees(tables, me._id, channel_id),
  );
  return shows !== undefined;
}
