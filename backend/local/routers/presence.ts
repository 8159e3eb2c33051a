/*
 * Tells who is around and takes in the heartbeats that decide it. `room` and `friends` ask
 * `createAcquaintance`, made for the call, since the answer depends on who is looking.
 */
import { createAcquaintance } from '#backend/local/people/acquaintance.ts';
import { notFound } from '#backend/local/shared/refusal.ts';
import { peopleIn } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';

// The client offers to reload when this changes.
const VERSION = '1';

export const presence: Router<'presence'> = {
  room({ room }, call) {
    const { me, tables } = call;
    const people = peopleIn(tables, room);
    if (!people.includes(me._id)) throw notFound('place');
    const { isOnline } = createAcquaintance(call);
    // An id without an account is left out.
    return people.filter((id) => {
      const account = tables.accounts.get(id);
      return account && isOnline(account);
    });
  },

  // Those who are away are listed too, marked by `online`.
  friends(_, call) {
    const { isFriend, isOnline, look } = createAcquaintance(call);
    return call.tables.accounts
      .filter(isFriend)
      .map((account) => ({ user: look(account), online: isOnline(account) }));
  },

  heartbeat({ session, idle }, { me, presence }) {
    presence.beat(session, me._id, idle);
    return { version: VERSION };
  },

  // The caller's id goes along, so naming somebody else's session doesn't end it.
  offline({ session }, { me, presence }) {
    presence.leave(session, me._id);
  },
};
