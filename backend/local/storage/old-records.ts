/** Records as they were kept before: all in one JSON file, which was written anew for each change. */
import { existsSync, readFileSync } from 'node:fs';
import type { KeptRows } from '#backend/local/storage/database.ts';
import type { ChannelRow, MessageRow, Thread } from '#backend/local/storage/rows.ts';

/**
 * Table name to its rows, checked no further than that each entry pairs a text id with an object.
 */
type Kept = Record<string, [id: string, row: object][]>;

/** Gives what can be read, and whether that is all of it. */
export function readOldRecords(path: string): { rows: KeptRows; isWhole: boolean } | undefined {
  if (!existsSync(path)) return;
  let written: unknown;
  try {
    written = JSON.parse(readFileSync(path, 'utf8'));
  } catch (failure) {
    // Broken JSON leaves `written` undefined, which ends as no rows and `isWhole: false`. Trouble
    // with reading the file itself is thrown on, so that it doesn't pass for damage.
    if (!(failure instanceof SyntaxError)) throw failure;
  }
  const { kept, isWhole } = keepReadable(written);
  return { rows: bringUpToDate(kept), isWhole };
}

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

function keepReadable(written: unknown): { kept: Kept; isWhole: boolean } {
  const kept: Kept = {};
  if (!isObject(written) || Array.isArray(written)) return { kept, isWhole: false };
  let isWhole = true;
  for (const [table, entries] of Object.entries(written)) {
    const listed: unknown[] = Array.isArray(entries) ? entries : [];
    kept[table] = listed.filter(
      (entry): entry is [string, object] =>
        Array.isArray(entry) && typeof entry[0] === 'string' && isObject(entry[1]),
    );
    // Both checks are needed: `"accounts": 5` gives an empty list of equal length and fails only
    // the first, while `"messages": [null]` keeps 0 of 1 and fails the second.
    isWhole &&= Array.isArray(entries) && kept[table].length === listed.length;
  }
  return { kept, isWhole };
}

/**
 * Fills in what the old rows lacked. A channel's position is its place in the old list, and a
 * thread takes the time of its starter message, or 0 where that message is gone.
 */
function bringUpToDate(kept: Kept): KeptRows {
  const { channels = [], messages = [], threads = [], ...others } = kept;
  const said = new Map(messages as [string, MessageRow][]);
  return new Map(
    Object.entries({
      ...others,
      messages,
      channels: channels.map(([id, row], index) => [
        id,
        { ...row, position: index } satisfies Partial<ChannelRow>,
      ]),
      threads: threads.map(([id, row]) => [
        id,
        {
          ...row,
          created_at: said.get((row as Thread).starter_id)?.created_at ?? 0,
        } satisfies Partial<Thread>,
      ]),
    }),
  );
}
