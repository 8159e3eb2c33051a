/** Who may know what a bot knows: it answers before everybody who reads along. */
import { placeOf, readersOf } from '#backend/local/shared/rights.ts';
import type { Tables } from '#backend/local/tables.ts';

/** The channel or conversation that counts: a thread has the readers of where it stands. */
export const homeOf = (tables: Tables, placeId: string): string =>
  placeOf(tables, placeId)?.thread?.parent_id ?? placeId;

/** The people who read there. */
export function audienceOf(tables: Tables, placeId: string): string[] {
  const place = placeOf(tables, placeId);
  return place ? readersOf(tables, place).filter((id) => tables.accounts.has(id)) : [];
}

/**
 * The question before a bot tells anything: may everybody who reads along at `placeId` know what belongs to
 * `sourceId`, another place? What belongs to a thread belongs to where that stands.
 */
export const mayTell = (tables: Tables, placeId: string, sourceId: string): boolean =>
  knownTo(tables, audienceOf(tables, placeId))(sourceId).isKnown;

/** The same for many places: tells of each whether all these people read it, and how many others do. */
export function knownTo(tables: Tables, people: readonly string[]) {
  const places = new Map<string, { isKnown: boolean; readers: number }>();
  return (placeId: string) => {
    const known = places.get(placeId);
    if (known) return known;
    const readers = new Set(audienceOf(tables, placeId));
    const isKnown = people.length > 0 && people.every((id) => readers.has(id));
    const place = { isKnown, readers: readers.size };
    places.set(placeId, place);
    return place;
  };
}
