import { existsSync, readFileSync } from 'node:fs';
import { asideOf, replaceFile, setAside, tryToReplaceFile } from '#app/stored-file.ts';

export type JsonFile = ReturnType<typeof openJsonFile>;

/**
 * Records by name in one JSON file.
 *
 * What can't be read or used is set aside in a file beside it, since a person's drafts may be in it.
 */
export function openJsonFile(path: string, now: () => number) {
  let records: Record<string, unknown> = read();

  function read() {
    if (!existsSync(path)) return {};
    try {
      const found: unknown = JSON.parse(readFileSync(path, 'utf8'));
      if (found && typeof found === 'object' && !Array.isArray(found)) return { ...found };
    } catch {
      // Unreadable, or no JSON: the same as a file that holds no records.
    }
    setAside(path, now());
    return {};
  }

  function write(next: Record<string, unknown>) {
    // Where it can't be written it counts until the program ends, and the next write brings it along.
    records = next;
    tryToReplaceFile(path, JSON.stringify(next));
  }

  return {
    get: (name: string): unknown => (Object.hasOwn(records, name) ? records[name] : undefined),
    set: (name: string, value: unknown) => write({ ...records, [name]: value }),
    /** Takes a record out that nobody can use. */
    reject(name: string) {
      const { [name]: rejected, ...rest } = records;
      replaceFile(asideOf(path, now()), JSON.stringify({ [name]: rejected }));
      write(rest);
    },
  };
}
