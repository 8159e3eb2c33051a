/*
 * Looks every few seconds for statuses, mutes and invites whose time is over, clears them and
 * fires the feeds that show them. The three sweeps run within one `records.together`, and an error
 * in it is dropped until the next round. The function that `startUpkeep` returns stops the timer.
 */
import { tellLook } from '#backend/local/people/people.ts';
import { changePrefs } from '#backend/local/people/prefs.ts';
import type { Backend } from '#backend/local/shared/backend.ts';

const LOOK_MS = 5_000;

/** Ends what was set for a while only, and tells whom that concerns. */
export function startUpkeep(backend: Backend) {
  const { tables, now, records, hub } = backend;

  function endStatuses() {
    for (const account of tables.accounts.values()) {
      // A `customUntil` of 0 means that the status has no end.
      if (!account.customUntil || account.customUntil > now()) continue;
      tellLook(backend, tables.accounts.patch(account._id, { custom: '', customUntil: 0 }));
    }
  }

  function endMutes() {
    for (const [personId, { muted }] of tables.prefs) {
      const going = Object.entries(muted).filter(([, until]) => until > now());
      // Without this, each round would write and fire feeds for everybody with prefs.
      if (going.length === Object.keys(muted).length) continue;
      changePrefs(backend, personId, { muted: Object.fromEntries(going) });
    }
  }

  function endInvites() {
    for (const [code, { ends_at, server_id }] of tables.invites) {
      if (ends_at === null || ends_at > now()) continue;
      tables.invites.delete(code);
      hub.fire(`invites:server:${server_id}`);
    }
  }

  const timer = setInterval(() => {
    try {
      records.together(() => {
        endStatuses();
        endMutes();
        endInvites();
      });
    } catch {
      // It couldn't be saved, which has been logged. There is a next time.
    }
  }, LOOK_MS);
  // The timer alone doesn't keep the process running.
  timer.unref();
  return () => clearInterval(timer);
}
