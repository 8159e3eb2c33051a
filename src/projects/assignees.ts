/*
 * Builds the list of people and bots that a ticket of one project can be given to. The people come
 * from the open server, narrowed to those who can see the project's channel; the bots come from
 * the project's team. Both are brought to the same shape before they are joined. Without an open
 * server or project data, that part of the list is empty.
 */
import { useMemo } from 'react';
import { shownName } from '#backend/records/person.ts';
import type { MemberRecord } from '#backend/records/server.ts';
import { toMember } from '#src/chat/lines/member-look.ts';
import { useProject } from '#src/projects/use-project.ts';
import { usePlace } from '#src/workspace/place.ts';
import type { OpenServer } from '#src/workspace/place-store.ts';
import type { Assignee } from '#storybook/src/lib/tickets/assignee.ts';

/** Who sees the project's channel. */
function audienceOf({ _id, members, channels }: OpenServer, groupId: string): MemberRecord[] {
  const channel = channels.find((each) => each._id === groupId);
  if (!channel?.private) return members;
  // Whoever has a role other than 'member' passes without a look at the viewers. A plain member u1
  // of server s1 with the extra role r1 passes if the viewers hold 'user:u1', 'server:s1#member'
  // or 'server:s1#r1'.
  return members.filter(
    ({ id, role, roles }) =>
      role !== 'member' ||
      [`user:${id}`, ...[role, ...roles].map((each) => `server:${_id}#${each}`)].some((subject) =>
        channel.viewers.includes(subject),
      ),
  );
}

/** Everybody whom the tickets of a project can be given to: its people, then its bots. */
export function useAssignees(groupId: string): readonly Assignee[] {
  const people = usePlace(({ server }) =>
    (server ? audienceOf(server, groupId) : []).map(
      (member): Assignee => ({
        id: member.id,
        name: shownName(member),
        kind: 'human',
        member: toMember(member),
      }),
    ),
  );
  const bots = useProject(groupId, ({ data }) => {
    // Gives 1 for the coordinator and 0 for the others, so the coordinator sorts to the front; the
    // sort is stable and leaves the rest in the team's order.
    const isFirst = ({ id }: { id: string }) => Number(id === data?.coordinatorId);
    return (data?.team ?? [])
      .toSorted((a, b) => isFirst(b) - isFirst(a))
      .map(
        ({ id, name }): Assignee => ({
          id,
          name,
          kind: 'bot',
          member: { name, bot: true, seed: id },
        }),
      );
  });
  return useMemo(() => [...people, ...bots], [people, bots]);
}
