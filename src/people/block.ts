import { attempt, succeeds } from '#src/lib/backend/failures.ts';
import { live, rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { toast } from '#storybook/src/lib/toast.ts';

export const useBlocked = (userId: string) =>
  !!useQuery('users.blocked', undefined, { pick: (all) => all.some(({ id }) => id === userId) })
    .data;

/** Blocks the person, or takes that back. */
export async function toggleBlock(userId: string, name: string) {
  const known = live.query('users.blocked').getSnapshot().data;
  const blocked = known ?? (await attempt(rpc.users.blocked(), "Couldn't block."));
  if (!blocked) return;
  const [done, word] = blocked.some(({ id }) => id === userId)
    ? [succeeds(rpc.users.unblock({ userId }), "Couldn't unblock."), 'Unblocked']
    : [succeeds(rpc.users.block({ userId }), "Couldn't block."), 'Blocked'];
  if (await done) toast(`${word} @${name}`);
}
