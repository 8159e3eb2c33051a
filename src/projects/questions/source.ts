import type { Project, ProjectRecord } from '#backend/records/project.ts';
import { threadTitle } from '#storybook/src/lib/project-work/thread-title.ts';

/** Where a question was asked: the thread of its bot, where it has one. */
export function sourceOf(
  { team, threads, coordinatorId }: Project,
  { by }: ProjectRecord,
): { label: string; threadId?: string } {
  const bot = team.find(({ id }) => id === by);
  const thread = threads.find(({ id }) => id === bot?.threadId);
  if (thread) return { label: threadTitle(thread.name, bot?.name), threadId: thread.id };
  return { label: (by !== coordinatorId && bot?.name) || 'Project chat' };
}
