/*
 * Answers who is online in a room and which people share a server with the caller, and passes the
 * heartbeats and departures of their windows on to `about`, which the two answers ask in turn.
 */
import { personRecord } from '#backend/local/shared/people.ts';
import { notFound } from '#backend/local/shared/refusal.ts';
import { isInRoom, memberOf } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';

// The client offers to reload when this changes.
const VERSION = '1';

export const presence: Router<'presence'> = {
  room({ room }, { me, tables, about }) {
    if (!isInRoom(tables, me._id, room)) throw notFound('place');
    return tables.accounts
      .filter((account) => isInRoom(tables, account._id, room) && about.isOnline(account))
      .map(({ _id }) => _id);
  },

  friends(_, call) {
    const { me, tables, about } = call;
    const mine = tables.servers.filter((server) => memberOf(server, me._id));
    // Goes through accounts rather than members, so somebody who shares several servers with the
    // caller is listed once.
    return tables.accounts
      .filter(({ _id }) => _id !== me._id && mine.some((server) => memberOf(server, _id)))
      .map((account) => ({ user: personRecord(call, account), online: about.isOnline(account) }));
  },

  heartbeat({ session, idle }, { me, about }) {
    about.beat(session, me._id, idle);
    // Goes out with each heartbeat, so windows that stay open learn of a change.
    return { version: VERSION };
  },

  offline({ session }, { me, about }) {
    about.leave(session, me._id);
  },
};
