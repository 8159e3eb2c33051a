import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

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
      await mkdir(join(path, '..'), { recursive: true });
      await writeFile(path, bytes, { mode: 0o600 });
    },

    async read(key: string): Promise<Buffer | undefined> {
      const path = place(key);
      return path ? readFile(path) : held.get(key);
    },
  };
}

export type FileStore = ReturnType<typeof createFileStore>;
