import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { notSaved } from '#backend/local/storage/records.ts';

/** The bytes of uploaded files: beside the records, or in memory where there is no folder. */
export function createFileStore(folder?: string) {
  const held = new Map<string, Buffer>();
  const place = (key: string) => folder && join(folder, 'uploads', key);

  return {
    async write(key: string, bytes: Buffer) {
      const path = place(key);
      if (!path) {
        held.set(key, bytes);
        return;
      }
      try {
        await mkdir(join(path, '..'), { recursive: true, mode: 0o700 });
        await writeFile(path, bytes, { mode: 0o600 });
      } catch (failure) {
        // Half a file may be there, or not even its folder.
        await rm(path, { force: true }).catch(() => {});
        throw notSaved(failure);
      }
    },

    async read(key: string): Promise<Buffer | undefined> {
      const path = place(key);
      return path ? readFile(path) : held.get(key);
    },

    async remove(key: string) {
      held.delete(key);
      const path = place(key);
      if (path) await rm(path, { force: true });
    },
  };
}

export type FileStore = ReturnType<typeof createFileStore>;
