/** Where each person was when the program ended, as this machine remembers it. */
import { z } from 'zod';
import { readJson } from '#realtime/read-json.ts';
import { keepText, readKept } from '#src/lib/lasting-texts.ts';

const KEY = 'plenora.last-place';
const record = z.object({ personId: z.string(), path: z.string() });

export const rememberPlace = (personId: string, path: string) =>
  keepText(KEY, JSON.stringify({ personId, path }));

export function lastPlace(personId: string): string | undefined {
  const last = readJson(record, readKept(KEY) ?? '');
  return last?.personId === personId ? last.path : undefined;
}
