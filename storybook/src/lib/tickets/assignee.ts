import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

/** Somebody who a ticket can be given to. */
export type Assignee = {
  id: string;
  name: string;
  kind: 'human' | 'bot';
  member: MemberLook;
};

/** Nobody, somebody, or an id that says nothing to anybody any more. */
export function ownerLabel(owner: string | undefined, assignees: readonly Assignee[]): string {
  if (owner === undefined) return 'Unassigned';
  const found = assignees.find(({ id }) => id === owner);
  if (found) return `${found.name} · ${found.kind === 'bot' ? 'Bot' : 'Person'}`;
  return `Unavailable assignee · ${owner || '(empty saved value)'}`;
}
