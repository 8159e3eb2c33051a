import { existsSync, readFileSync } from 'node:fs';
import { z } from 'zod';
import { type Entries, entries, withEntries } from '#app/runtime/entries.ts';
import { setAside, tryToAddLine, tryToRemoveFile, tryToReplaceFile } from '#common/stored-file.ts';
import { readJson } from '#realtime/read-json.ts';

/** By the record's name. */
const change = z.record(z.string(), entries);

export type JsonFile = ReturnType<typeof openJsonFile>;

/**
 * Records by name in one JSON file.
 *
 * What can't be read or used is set aside in a file beside it, since a person's drafts may be in it. Another
 * one holds what has changed since the file was written, a line for each letter that somebody types.
 */
export function openJsonFile(path: string, now: () => number) {
  const changes = `${path}.changes`;
  let records: Record<string, unknown> = open();
  if (existsSync(changes)) write(addChanges(records));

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
    // Read once more after a crash between the two, changes say what the file does already.
    if (tryToReplaceFile(path, JSON.stringify(next))) tryToRemoveFile(changes);
  }

  function readChanges() {
    try {
      return readFileSync(changes, 'utf8');
    } catch {
      setAside(changes, now());
      return '';
    }
  }

  function addChanges(stored: Record<string, unknown>) {
    const next = { ...stored };
    for (const line of readChanges().split('\n')) {
      for (const [name, changed] of Object.entries(readJson(change, line) ?? {})) {
        next[name] = withEntries(next[name], changed);
      }
    }
    return next;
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

    /** The record is `value` now, which differs from before in these entries only. */
    change(name: string, value: unknown, changed: Entries) {
      const next = { ...records, [name]: value };
      if (!Object.hasOwn(records, name)) return write(next);
      records = next;
      tryToAddLine(changes, JSON.stringify({ [name]: changed } satisfies z.input<typeof change>));
    },
  };
}
