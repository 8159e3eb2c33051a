/** Where each person was when the program ended, as this machine remembers it. */
import { z } from 'zod';
import { readJson } from '#realtime/read-json.ts';

const KEY = 'plenora.last-place';
const record = z.object({ personId: z.string(), path: z.string() });

export function rememberPlace(personId: string, path: string) {
  try {
    localStorage.setItem(KEY, JSON.stringify({ personId, path }));
  } catch {
    // A storage that refuses: they begin at their first server.
  }
}

export function lastPlace(personId: string): string | undefined {
  try {
    const last = readJson(record, localStorage.getItem(KEY) ?? '');
    return last?.personId === personId ? last.path : undefined;
  } catch {
    return;
  }
}
