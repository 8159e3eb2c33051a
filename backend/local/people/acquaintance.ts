/** What people may know of one another, and who may write to whom. */
import { personRecord } from '#backend/local/people/people.ts';
import { hasBlocked } from '#backend/local/people/prefs.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { forbidden } from '#backend/local/shared/refusal.ts';
import { serversOf } from '#backend/local/shared/rights.ts';
import type { Account } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import type { PersonRecord } from '#backend/records/person.ts';

/** Friends are the people one shares a server with, by whether all those servers are public. */
function friendsOf(tables: Tables, personId: string): Map<string, { onlyInPublic: boolean }> {
  const friends = new Map<string, { onlyInPublic: boolean }>();
  for (const { visibility, members } of serversOf(tables, personId)) {
    for (const { person_id } of members) {
      const onlyInPublic =
        visibility === 'public' && friends.get(person_id)?.onlyInPublic !== false;
      if (person_id !== personId) friends.set(person_id, { onlyInPublic });
    }
  }
  return friends;
}

/** How others show to the person, and whom they may write to. Made once for a whole list. */
export function createAcquaintance(call: Call) {
  const { me, tables, presence } = call;
  const friends = friendsOf(tables, me._id);
  /** People can hide from those with whom they share public servers alone. */
  const keepsAway = ({ _id, dm_public }: Account) =>
    !dm_public && friends.get(_id)?.onlyInPublic === true;

  return {
    isFriend: ({ _id }: Account) => friends.has(_id),
    isOnline: (other: Account) => presence.isOnline(other) && !keepsAway(other),

    mayWriteTo: (other: Account) =>
      friends.has(other._id) && !keepsAway(other) && !hasBlocked(tables, other._id, me._id),

    look(other: Account): PersonRecord {
      const record = personRecord(call, other);
      // Being idle would tell that they are there.
      return keepsAway(other) ? { ...record, status: 'online' } : record;
    },
  };
}

/** The same words for whoever was blocked, since they aren't told. */
export const mayNotWrite = () => forbidden("You can't write to them.");
