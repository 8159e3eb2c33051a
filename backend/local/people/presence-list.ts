import type { Hub } from '#backend/local/lines/hub.ts';
import { tellOthers } from '#backend/local/people/tell-others.ts';
import type { Account } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import type { PersonStatus } from '#backend/records/person.ts';
import { HEARTBEAT_MS } from '#common/limits.ts';

// One heartbeat may get lost.
const LEASE_MS = 2.5 * HEARTBEAT_MS;

type Window = { person_id: string; idle: boolean; until: number };

/** Who is about: one entry for each open window, for as long as it sends heartbeats. */
export function createPresenceList(tables: Tables, hub: Hub, now: () => number) {
  const windows = new Map<string, Window>();

  const standing = (personId: string) => {
    const open = [...windows.values()].filter((window) => window.person_id === personId);
    if (!open.length) return 'offline';
    return open.every((window) => window.idle) ? 'idle' : 'online';
  };

  /** Makes a change and tells everybody whom it shows to. */
  function change(personId: string, make: () => void) {
    const before = standing(personId);
    make();
    if (standing(personId) !== before) tellOthers(tables, hub, personId);
  }

  const timer = setInterval(() => {
    for (const [session, window] of windows) {
      if (window.until <= now()) change(window.person_id, () => windows.delete(session));
    }
  }, HEARTBEAT_MS / 2);
  timer.unref();

  return {
    beat(session: string, personId: string, idle: boolean) {
      const held = windows.get(session);
      if (held && held.person_id !== personId) return;
      change(personId, () => {
        windows.set(session, { person_id: personId, idle, until: now() + LEASE_MS });
      });
    },

    leave(session: string, personId: string) {
      if (windows.get(session)?.person_id === personId) {
        change(personId, () => windows.delete(session));
      }
    },

    /** Nobody is signed in as them any more. */
    leaveAll(personId: string) {
      change(personId, () => {
        for (const [session, { person_id }] of windows) {
          if (person_id === personId) windows.delete(session);
        }
      });
    },

    isOnline: ({ _id, resident, status }: Account) =>
      status !== 'invisible' && (resident || standing(_id) !== 'offline'),

    /** What others see: a chosen status goes before being idle, and nobody is told who hides. */
    shownStatus({ _id, status }: Account): PersonStatus {
      if (status === 'invisible') return 'online';
      return status === 'online' && standing(_id) === 'idle' ? 'idle' : status;
    },

    close: () => clearInterval(timer),
  };
}

export type PresenceList = ReturnType<typeof createPresenceList>;
