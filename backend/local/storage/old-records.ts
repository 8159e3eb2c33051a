/** Records as they were kept before: all in one JSON file, which was written anew for each change. */
import { existsSync, readFileSync } from 'node:fs';
import { type KeptRows, putAside } from '#backend/local/storage/database.ts';
import type { ChannelRow, MessageRow, Thread } from '#backend/local/storage/rows.ts';

export function readOldRecords(path: string): KeptRows | undefined {
  if (!existsSync(path)) return;
  let kept: Record<string, [id: string, row: object][]>;
  try {
    kept = JSON.parse(readFileSync(path, 'utf8'));
  } catch (failure) {
    if (!(failure instanceof SyntaxError)) throw failure;
    console.error(`The old records can't be read. They are in ${putAside(path)}.`);
    return;
  }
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
