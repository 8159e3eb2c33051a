import type { BoardCard } from '#storybook/src/lib/project-work/board-cards.ts';

/** What a card shows of itself: nothing else of its ticket draws it again. */
export type CardLook = {
  id: string;
  ref: string;
  title: string;
  status: string;
  at: number;
  questions: number;
  threads: number;
  /** One of its threads is at work. */
  working: boolean;
  pulls: number;
  project: string | undefined;
};

export const cardLook = (
  { id, ref, ticket, group, threads, questions, pulls }: BoardCard,
  withProject: boolean,
): CardLook => ({
  id,
  ref,
  title: ticket.title,
  status: ticket.status,
  at: ticket.at,
  questions: questions.length,
  threads: threads.length,
  working: threads.some(({ state }) => state === 'Working'),
  pulls,
  project: withProject && !group.loose ? group.name : undefined,
});
