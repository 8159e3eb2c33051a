/** The tickets of several projects as cards. */
import type { CardGroup, ProjectRecord } from '#backend/records/project.ts';
import { groupBy } from '#common/group-by.ts';
import { projectThreads, type ThreadSummary } from '#storybook/src/lib/project-work/threads.ts';
import { threadsOnTickets } from '#storybook/src/lib/project-work/ticket-threads.ts';
import { byId, ticketRefs } from '#storybook/src/lib/tickets/refs.ts';

export type BoardCard = {
  id: string;
  ref: string;
  ticket: ProjectRecord;
  group: CardGroup;
  /** Those that work on it. */
  threads: ThreadSummary[];
  /** Those that still wait for somebody. */
  questions: ProjectRecord[];
  pulls: number;
};

/** A server has many projects, and most changes concern one of them. */
const known = new WeakMap<CardGroup, readonly BoardCard[]>();

function cardsOf(group: CardGroup): readonly BoardCard[] {
  const held = known.get(group);
  if (held) return held;
  const { records, name, team } = group;
  const tickets = records.filter(({ kind }) => kind === 'goal');
  const refs = ticketRefs(tickets, name);
  const threadsOn = threadsOnTickets(projectThreads(group), team);
  const related = groupBy(
    records.filter(({ goalId }) => goalId !== undefined),
    ({ goalId }) => goalId,
  );
  const cards = tickets.map((ticket): BoardCard => {
    const { id, key } = ticket;
    const about = related.get(id) ?? [];
    return {
      id,
      ref: refs.get(id) ?? key,
      ticket,
      group,
      threads: threadsOn(ticket),
      questions: about.filter(({ kind, status }) => kind === 'decision' && status === 'pending'),
      pulls: about.filter(({ kind }) => kind === 'pull_request').length,
    };
  });
  known.set(group, cards);
  return cards;
}

/** All cards of all groups, the newest first. */
export const boardCards = (groups: readonly CardGroup[]): BoardCard[] =>
  groups.flatMap(cardsOf).sort((a, b) => b.ticket.at - a.ticket.at || byId(a, b));
