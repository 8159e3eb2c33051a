/*
 * Holds what people have set for themselves: mutes, levels and whom they blocked. Reading goes
 * through `prefsOf`, which gives empty settings where there is no row, and writing through
 * `changePrefs`, which also fires the feeds that depend on them.
 */
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Place } from '#backend/local/shared/rights.ts';
import type { Prefs } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import type { NotifyLevel } from '#backend/records/notify.ts';

/**
 * Shared by everybody without a row, so it must not be changed in place.
 */
const NONE: Prefs = { muted: {}, levels: {}, blocked: [] };

export const prefsOf = ({ prefs }: Tables, personId: string): Prefs => prefs.get(personId) ?? NONE;

/**
 * Fields are replaced whole: a new `muted` has to bring along the mutes that are to stay.
 */
export function changePrefs({ tables, hub }: Backend, personId: string, fields: Partial<Prefs>) {
  tables.prefs.set(personId, { ...prefsOf(tables, personId), ...fields });
  // What is unread makes itself known by them.
  hub.fire(`prefs:user:${personId}`, `reads:user:${personId}`, `mentions:user:${personId}`);
}

export const hasBlocked = (tables: Tables, personId: string, otherId: string): boolean =>
  prefsOf(tables, personId).blocked.includes(otherId);

/** What reaches somebody from a place; what is set closest to it holds. */
export function levelOf({ tables, now }: Backend, personId: string, place: Place): NotifyLevel {
  const { muted, levels } = prefsOf(tables, personId);
  // From the closest to the widest. A running mute on any of them wins, even over a level set
  // closer.
  const ids = [place.id, place.thread?.parent_id ?? place.id, place.room];
  if (ids.some((id) => (muted[id] ?? 0) > now())) return 'none';
  return ids.map((id) => levels[id]).find((level) => level !== undefined) ?? 'all';
}
