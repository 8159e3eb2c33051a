import { changePrefs, prefsOf } from '#backend/local/people/prefs.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { notFound } from '#backend/local/shared/refusal.ts';
import { isInRoom, sees } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';

const MINUTE_MS = 60_000;
/** Until it is turned back on. */
const FOREVER_MS = 100 * 365 * 24 * 60 * MINUTE_MS;

export const notifications: Router<'notifications'> = {
  /** What is set for a place that is gone tells nobody anything, and holds again should they come back. */
  prefs(_, call) {
    const { muted, levels } = prefsOf(call.tables, call.me._id);
    const known = <Value>(set: Record<string, Value>) =>
      Object.fromEntries(Object.entries(set).filter(([id]) => knows(call, id)));
    return { muted: known(muted), levels: known(levels) };
  },

  mute({ id, minutes }, call) {
    const { [id]: _, ...muted } = prefsOf(call.tables, call.me._id).muted;
    if (minutes === 0) {
      changePrefs(call, call.me._id, { muted });
      return;
    }
    requireKnown(call, id);
    const until = call.now() + (minutes === null ? FOREVER_MS : minutes * MINUTE_MS);
    changePrefs(call, call.me._id, { muted: { ...muted, [id]: until } });
  },

  setLevel({ id, level }, call) {
    const { [id]: held, ...levels } = prefsOf(call.tables, call.me._id).levels;
    // A place that is gone can still be taken off the list.
    if (!held) requireKnown(call, id);
    changePrefs(call, call.me._id, { levels: { ...levels, [id]: level } });
  },
};

const knows = ({ me, tables }: Call, id: string): boolean =>
  sees(tables, me._id, id) || isInRoom(tables, me._id, id);

function requireKnown(call: Call, id: string) {
  if (!knows(call, id)) throw notFound('place');
}
