/** What people may know of one another, and who may write to whom. */
import { prefsOf } from '#backend/local/people/prefs.ts';
import { forbidden } from '#backend/local/shared/refusal.ts';
import { serversOf } from '#backend/local/shared/rights.ts';
import type { Tables } from '#backend/local/storage/records.ts';
import type { Account } from '#backend/local/storage/rows.ts';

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

/** How others show to somebody. Made once for a whole list. */
export function createAcquaintance(tables: Tables, personId: string) {
  const friends = friendsOf(tables, personId);
  const keepsAway = ({ _id, dm_public }: Account) =>
    !dm_public && friends.get(_id)?.onlyInPublic === true;

  return {
    isFriend: ({ _id }: Account) => friends.has(_id),
    /** People can hide from those with whom they share public servers alone. */
    mayKnowPresence: (other: Account) => !keepsAway(other),
    mayWriteTo: (other: Account) =>
      friends.has(other._id) &&
      !keepsAway(other) &&
      !prefsOf(tables, other._id).blocked.includes(personId),
  };
}

/** The same words for whoever was blocked, since they aren't told. */
export const mayNotWrite = () => forbidden("You can't write to them.");
