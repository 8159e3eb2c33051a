/*
 * Connects the list of tickets to the project's store, to the place somebody is at and to the
 * changes that can be made. Data comes in through useProject and useWhere; presses go out through
 * moveIn, and edits through changeTicket, changeTogether and makeTicket. The selected ticket lives
 * in the place and not in this component, so moving elsewhere and back can change it from outside.
 * Texts that aren't saved are kept per group.
 */
import { useCallback } from 'react';
import type { ProjectRecord } from '#backend/records/project.ts';
import { KeptTexts } from '#src/drafts/kept-texts.tsx';
import { useAssignees } from '#src/projects/assignees.ts';
import { changeTogether } from '#src/projects/changes/change-together.ts';
import { changeTicket, makeTicket } from '#src/projects/changes/changes.ts';
import { useIsGone } from '#src/projects/use-is-gone.ts';
import { refetchProject, useProject } from '#src/projects/use-project.ts';
import { moveIn, useWhere } from '#src/projects/where/place-in-project.ts';
import { closeTicket, openChat, openPull, openTicket } from '#src/projects/where/where.ts';
import { entryOf } from '#src/workspace/features.ts';
import { ProjectTickets } from '#storybook/src/components/app/project/tickets/project-tickets.tsx';

export function TicketsTab({ groupId }: { groupId: string }) {
  // Null, for a group without a project, is folded into undefined here, so the view below knows
  // just "here" or "not here".
  const project = useProject(groupId, ({ data }) => data ?? undefined);
  const failed = useProject(groupId, ({ error }) => !!error);
  // The view's own list of tickets, which is also what decides below whether the selected one is
  // missing.
  const tickets = useProject(groupId, (view) => view.tickets());
  const refs = useProject(groupId, (view) => view.refs());
  const selected = useWhere(groupId, ({ ticket }) => ticket);
  // The selected id, if the project is loaded and has no such ticket. With tickets a and b,
  // selecting c gives "c", while selecting a, or nothing, gives undefined. While the project loads
  // nothing counts as missing, since there is no list to judge by.
  const missing = project && !tickets.some(({ id }) => id === selected) ? selected : undefined;
  // Tells a ticket that doesn't exist from one that merely hasn't arrived; until it does, the
  // project is withheld below and the view shows its loading state.
  const isGone = useIsGone(groupId, missing);
  const assignees = useAssignees(groupId);
  // One callback for both directions: an id opens that ticket, and undefined closes the open one.
  const select = useCallback(
    (id?: string) =>
      moveIn(groupId, (where) => (id === undefined ? closeTicket(where) : openTicket(where, id))),
    [groupId],
  );
  // A view from another feature that may be absent; the question on a ticket is then left out.
  const Answer = entryOf('projectAnswer', 'answer');
  // Changes need the group together with the ticket as it was seen, so both the single change and
  // the change of many wrap their tickets this way.
  const seen = (ticket: ProjectRecord) => ({ groupId, ticket });

  return (
    <KeptTexts of={groupId}>
      <ProjectTickets
        projectId={groupId}
        // One that is missing may be new: until that is known, it loads.
        project={missing === undefined || isGone ? project : undefined}
        tickets={tickets}
        refs={refs}
        failed={failed}
        onRetry={() => void refetchProject(groupId)}
        assignees={assignees}
        selected={selected}
        onSelect={select}
        onChange={(ticket, change, options) => changeTicket(seen(ticket), change, options)}
        onChangeAll={(all, change) => changeTogether(all.map(seen), change)}
        onMake={(ticket) => makeTicket({ groupId, ...ticket })}
        onOpenChat={({ id }) => moveIn(groupId, (where) => openChat(where, id))}
        onOpenPull={(id) => moveIn(groupId, (where) => openPull(where, id))}
        answerTo={({ id }) => Answer && <Answer key={id} groupId={groupId} recordId={id} />}
      />
    </KeptTexts>
  );
}
