/*
 * Lists started threads under readable titles and lets finished ones be opened. The way to open
 * them comes from a context, so without a provider the same list shows no links.
 */
import { createContext, use } from 'react';
import {
  StartedThreads as List,
  type StartedThread,
} from '#storybook/src/components/app/project/started-threads.tsx';
import { threadTitle } from '#storybook/src/lib/project-work/thread-title.ts';

/** Within a project: opens the thread that was started under a name, once there is one. */
export const ProjectThreadLinks = createContext<
  ((name: string) => (() => void) | undefined) | undefined
>(undefined);

type StartedThreadsProps = {
  threads: readonly { name: string; status: StartedThread['status'] }[];
};

export function StartedThreads({ threads }: StartedThreadsProps) {
  // A finished thread also stays without a link while the project has none for its name.
  const linkOf = use(ProjectThreadLinks);
  return (
    <List
      threads={threads.map(({ name, status }) => ({
        title: threadTitle(name),
        status,
        onOpen: status === 'done' ? linkOf?.(name) : undefined,
      }))}
    />
  );
}
