/*
 * Turns a name that a coordinator mentions into a way to open the thread started under it.
 * ThreadLinks reads the threads and the team of the project, builds a lookup from them and hands
 * it down through ProjectThreadLinks to whatever it wraps. The lookup returns undefined for an
 * unknown name, and otherwise a function that opens the chat when called.
 */
import { type ReactNode, useMemo } from 'react';
import type { ProjectBot, ProjectThread } from '#backend/records/project.ts';
import { ProjectThreadLinks } from '#src/bots/started-threads.tsx';
import { useProject } from '#src/projects/use-project.ts';
import { moveIn } from '#src/projects/where/place-in-project.ts';
import { openChat } from '#src/projects/where/where.ts';

/**
 * Roles are cut to this many characters before their first line is compared.
 */
const MAX_ROLE = 120;

type Started = {
  threads: readonly Pick<ProjectThread, 'id' | 'name'>[];
  team: readonly Pick<ProjectBot, 'role' | 'threadId'>[];
};

/** The thread that a coordinator started under a name; both may have been renamed since. */
function threadStartedAs(started: string, { threads, team }: Started): string | undefined {
  // Case and outer spaces don't count. "Posters" finds a thread named "posters" or "Posters:
  // March", but not "Posters March", as a longer name needs the colon. If no thread matches by
  // name, the first line of a bot's role decides, and bots without a thread are passed over.
  const plain = (text: string) => text.trim().toLowerCase();
  const wanted = plain(started);
  const isNamed = (name: string) => name === wanted || name.startsWith(`${wanted}:`);
  const firstLine = (role: string) => plain(role.slice(0, MAX_ROLE).split('\n', 1)[0] ?? '');
  return (
    threads.find(({ name }) => isNamed(plain(name)))?.id ??
    team.find(({ threadId, role }) => threadId && firstLine(role) === wanted)?.threadId
  );
}

type ThreadLinksProps = { groupId: string; children: ReactNode };

/** Leads from a coordinator's words to the threads that it started. */
export function ThreadLinks({ groupId, children }: ThreadLinksProps) {
  const known = useProject(groupId, ({ data }) => ({
    threads: (data?.threads ?? []).map(({ id, name }) => ({ id, name })),
    team: (data?.team ?? []).map(({ role, threadId }) => ({ role, threadId })),
  }));
  // The lookup keeps its identity until the group or the known threads change, so those who read
  // it from the context aren't redrawn without need.
  const linkOf = useMemo(
    () => (name: string) => {
      const id = threadStartedAs(name, known);
      return id === undefined ? undefined : () => moveIn(groupId, (where) => openChat(where, id));
    },
    [groupId, known],
  );
  return <ProjectThreadLinks value={linkOf}>{children}</ProjectThreadLinks>;
}
