/*
 * Lists somebody's conversations and opens one with another person. Both work on the same table,
 * where a row holds the ids of its people, while the order of the list comes from the messages. A
 * new row is made only if the two have none yet and mayWriteTo allows it, and then both are told
 * through the hub.
 */
import type { Call } from '#backend/local/shared/backend.ts';
import { personRecord } from '#backend/local/shared/people.ts';
import { forbidden, notFound } from '#backend/local/shared/refusal.ts';
import { memberOf } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { Account } from '#backend/local/storage/rows.ts';

export const dms: Router<'dms'> = {
  /** Where somebody wrote last comes first. */
  list(_, call) {
    const { me, tables } = call;
    // The last message counts as the newest; a conversation without any gets 0 and sorts to the
    // end.
    const newest = (id: string) => tables.messages.in(id).at(-1)?.created_at ?? 0;
    return tables.conversations
      .filter(({ people }) => people.includes(me._id))
      .sort((a, b) => newest(b._id) - newest(a._id))
      .flatMap(({ _id, people }) => {
        const other = tables.accounts.get(people.find((id) => id !== me._id) ?? me._id);
        if (!other) return [];
        return [{ id: _id, user: personRecord(call, other), archived: false, mark: null }];
      });
  },

  open({ userId }, call) {
    const { me, tables, hub } = call;
    const other = tables.accounts.get(userId);
    if (!other || userId === me._id) throw notFound('person');
    const held = tables.conversations.find(
      ({ people }) => people.includes(me._id) && people.includes(userId),
    );
    // Comes before the question of rights, so a conversation once begun stays open to both after
    // they stop sharing a server.
    if (held) return held._id;
    if (!mayWriteTo(call, other)) {
      throw forbidden('You can only write to people you share a server with.');
    }
    const _id = crypto.randomUUID();
    tables.conversations.set(_id, { _id, people: [me._id, userId] });
    hub.fire(`dms:user:${me._id}`, `dms:user:${userId}`);
    return _id;
  },
};

function mayWriteTo({ me, tables }: Call, other: Account): boolean {
  const shared = tables.servers.find(
    (server) => memberOf(server, me._id) && memberOf(server, other._id),
  );
  return other.dm_public || shared !== undefined;
}
