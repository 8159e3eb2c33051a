import { createAcquaintance } from '#backend/local/people/acquaintance.ts';
import { personRecord } from '#backend/local/people/people.ts';
import { notFound } from '#backend/local/shared/refusal.ts';
import { peopleIn } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';

// The client offers to reload when this changes.
const VERSION = '1';

export const presence: Router<'presence'> = {
  room({ room }, { me, tables, about }) {
    const people = peopleIn(tables, room);
    if (!people.includes(me._id)) throw notFound('place');
    const { mayKnowPresence } = createAcquaintance(tables, me._id);
    return people.filter((id) => {
      const account = tables.accounts.get(id);
      return account && about.isOnline(account) && mayKnowPresence(account);
    });
  },

  friends(_, call) {
    const { me, tables, about } = call;
    const { isFriend, mayKnowPresence } = createAcquaintance(tables, me._id);
    return tables.accounts.filter(isFriend).map((account) => ({
      user: personRecord(call, account),
      online: about.isOnline(account) && mayKnowPresence(account),
    }));
  },

  heartbeat({ session, idle }, { me, about }) {
    about.beat(session, me._id, idle);
    return { version: VERSION };
  },

  offline({ session }, { me, about }) {
    about.leave(session, me._id);
  },
};
