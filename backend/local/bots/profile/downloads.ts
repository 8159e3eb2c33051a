/** Copies from bots' computers, kept for as long as it takes to fetch them. */
import type { Backend, Call } from '#backend/local/shared/backend.ts';
import { storeUpload } from '#backend/local/shared/uploads.ts';
import type { BotDownload } from '#backend/records/bot.ts';

const KEPT_MS = 120_000;

export async function keepDownload(call: Call, name: string, bytes: Buffer): Promise<BotDownload> {
  const { tables, records, me } = call;
  const type = 'application/octet-stream';
  const upload = await storeUpload(call, { name, type, bytes, owner_id: me._id });
  const { key } = upload;
  records.together(() => tables.uploads.set(key, { ...upload, temporary: true }));
  setTimeout(() => drop(call, key), KEPT_MS).unref();
  return { key, name };
}

function drop({ tables, records, files }: Backend, key: string) {
  try {
    records.together(() => tables.uploads.delete(key));
    void files.remove(key);
  } catch {
    // It couldn't be saved, which has been logged. The next start drops it.
  }
}

/** Those that nobody could drop in time. */
export function dropOldDownloads(backend: Backend) {
  for (const { key, temporary } of backend.tables.uploads.values()) {
    if (temporary) drop(backend, key);
  }
}
