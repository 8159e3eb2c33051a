import type { ProjectBot, ProjectRecord, ProjectThread } from '#backend/records/project.ts';
import { groupBy } from '#common/group-by.ts';
import type { WorkRow } from '#storybook/src/lib/project-work/rows.ts';
import type { ThreadSummary } from '#storybook/src/lib/project-work/threads.ts';

/**
 * The threads that work on a ticket, whoever it was given to. All that shows how a ticket's work stands
 * goes by them.
 */
export function threadsOnTickets<Thread extends Pick<ProjectThread, 'id' | 'card'>>(
  threads: readonly Thread[],
  team: readonly ProjectBot[],
) {
  const onCard = groupBy(threads, ({ card }) => card);
  const loose = new Map(threads.flatMap((thread) => (thread.card ? [] : [[thread.id, thread]])));
  const homes = new Map(team.map(({ id, threadId }) => [id, threadId]));
  return ({ id, owner = '' }: Pick<ProjectRecord, 'id' | 'owner'>): Thread[] => {
    const own = loose.get(homes.get(owner) ?? '');
    return [...(onCard.get(id) ?? []), ...(own ? [own] : [])];
  };
}

/** The thread whose bot asks what a ticket waits for: a question shows once, with whoever asks it. */
export const askingThread = (
  threads: readonly ThreadSummary[],
  { id }: WorkRow,
): ThreadSummary | undefined =>
  threads.find(({ card, state }) => card === id && state === 'Waiting for you');
