import { existsSync, readFileSync } from 'node:fs';
import type { z } from 'zod';
import { setAside, tryToReplaceFile } from '#common/stored-file.ts';

export type JsonFile = ReturnType<typeof openJsonFile>;

/**
 * Records by name in one JSON file.
 *
 * What can't be read or used is set aside in a file beside it, since a person's drafts may be in it.
 */
export function openJsonFile(path: string, now: () => number) {
  let records: Record<string, unknown> = open();

  function open() {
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
    /**
     * Nothing where there is no such record. Of one that can't be used, only what `rescue` finds in it.
     */
    get<Value>(
      name: string,
      schema: z.ZodType<Value>,
      rescue?: (stored: unknown) => Value | undefined,
    ): Value | undefined {
      if (!Object.hasOwn(records, name)) return;
      const { [name]: stored, ...rest } = records;
      const checked = schema.safeParse(stored);
      if (checked.success) return checked.data;
      console.warn(`[Plenora] the stored ${name} can't be used and is set aside`);
      // The whole file: moving it works on a full disk too.
      setAside(path, now());
      const found = rescue?.(stored);
      write(found === undefined ? rest : { ...rest, [name]: found });
      return found;
    },
    set: (name: string, value: unknown) => write({ ...records, [name]: value }),
  };
}
