import { changePrefs, prefsOf } from '#backend/local/people/prefs.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { notFound } from '#backend/local/shared/refusal.ts';
import { isInRoom, sees } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';

const MINUTE_MS = 60_000;
/** Until it is turned back on. */
const FOREVER_MS = 100 * 365 * 24 * 60 * MINUTE_MS;

export const notifications: Router<'notifications'> = {
  prefs(_, { me, tables }) {
    const { muted, levels } = prefsOf(tables, me._id);
    return { muted, levels };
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

function requireKnown({ me, tables }: Call, id: string) {
  if (!sees(tables, me._id, id) && !isInRoom(tables, me._id, id)) throw notFound('place');
}
