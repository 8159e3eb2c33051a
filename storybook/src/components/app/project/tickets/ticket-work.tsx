/*
 * Shows, beneath a ticket, the bots at work on it, the decisions asked about it and the other
 * records that belong to it. Everything is derived from the project on each render, and nothing is
 * stored here. Bots are found by way of the threads on the ticket, records by their goal; when
 * both come out empty, the whole section is left out.
 */
import { MessagesSquare } from 'lucide-react';
import type { ReactNode } from 'react';
import type { Project, ProjectRecord } from '#backend/records/project.ts';
import {
  byIdOrName,
  Question,
  RecordEvidence,
} from '#storybook/src/components/app/project/project-record.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { planCount } from '#storybook/src/lib/project-work/plan-count.ts';
import { threadStateLine } from '#storybook/src/lib/project-work/threads.ts';
import { threadsOnTickets } from '#storybook/src/lib/project-work/ticket-threads.ts';

type TicketWorkProps = {
  readonly project: Pick<Project, 'records' | 'team' | 'threads' | 'initialized' | 'canEdit'>;
  readonly ticket: ProjectRecord;
  /**
   * Supplies what is drawn for answering a question; it is handed on to each question as it is.
   */
  readonly answerTo: (question: ProjectRecord) => ReactNode;
  readonly onSelect: (recordId: string) => void;
  readonly onOpenChat: (bot: { id: string }) => void;
};

/** Who works on a ticket, what they ask, and what has come of it. */
export function TicketWork({ project, ticket, ...act }: TicketWorkProps) {
  const { records, team, threads } = project;
  const nameOf = byIdOrName(team);
  // Ids of the threads that belong to this ticket, to be matched with the thread of each team
  // member.
  const places = threadsOnTickets(threads, team)(ticket).map(({ id }) => id);
  // Team members without a thread drop out before the comparison.
  const bots = team.filter(({ threadId }) => threadId && places.includes(threadId));
  // Records point to the ticket by their goalId, not the ticket to them.
  const related = records.filter(({ goalId }) => goalId === ticket.id);
  // Open decisions stay, and so do settled ones that got a response. One that is no longer pending
  // and has no response is not asked again, but is still among the related records passed on
  // below.
  const questions = related.filter(
    ({ kind, status, responses }) =>
      kind === 'decision' && (status === 'pending' || responses.length > 0),
  );
  // The questions need no check of their own: they are picked from the related records, so without
  // those there are none.
  if (!bots.length && !related.length) return null;
  return (
    <section
      aria-label="Work on this ticket"
      className="mx-auto mt-8 grid max-w-160 grid-cols-1 gap-4 border-t pt-4"
    >
      {bots.map((bot) => (
        <div key={bot.id} className="flex min-h-8 min-w-0 items-center gap-2 text-note">
          <p dir="auto" className="wrap-anywhere min-w-0 flex-1 text-muted-foreground">
            {[threadStateLine(bot), bot.steps?.length && planCount(bot.steps)]
              .filter(Boolean)
              .join(' · ')}
          </p>
          <Button
            variant="outline"
            size="sm"
            aria-label={`Open ${bot.name} chat`}
            onClick={() => act.onOpenChat(bot)}
          >
            <MessagesSquare />
            Open chat
          </Button>
        </div>
      ))}
      {questions.map((question) => (
        <Question
          key={question.id}
          project={project}
          answerTo={act.answerTo}
          question={question}
          nameOf={nameOf}
          titled
        />
      ))}
      <RecordEvidence related={related} nameOf={nameOf} onSelect={act.onSelect} />
    </section>
  );
}
