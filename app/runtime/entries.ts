import { z } from 'zod';

/**
 * Single entries of a store's records, by the record's name and their own: one draft among many is little
 * enough to be sent for each letter. Null where one is gone.
 */
export const entries = z.record(z.string(), z.record(z.string(), z.unknown()));
export type Entries = z.output<typeof entries>;

const toRecord = (value: unknown): Record<string, unknown> =>
  value && typeof value === 'object' && !Array.isArray(value) ? { ...value } : {};

export function withEntries(value: unknown, changed: Entries): Record<string, unknown> {
  const next = toRecord(value);
  for (const [name, own] of Object.entries(changed)) {
    const left = Object.entries({ ...toRecord(next[name]), ...own });
    next[name] = Object.fromEntries(left.filter(([, entry]) => entry !== null));
  }
  return next;
}
