/** How a project is linked with a repository, from wherever somebody does it. */
import { useEffect, useMemo, useSyncExternalStore } from 'react';
import { projectGithubClient } from '#src/github/project-github.ts';
import {
  clearRepositoryLink,
  isLinking,
  linkProjectRepository,
  parseRepositoryLink,
  type RepositoryLink,
  readRepositoryLink,
  subscribeRepositoryLink,
} from '#src/github/repository-link.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { refetchProject, useProject } from '#src/projects/use-project.ts';
import { openSettings } from '#src/settings-state.ts';
import { usePlace } from '#src/workspace/place.ts';
import { ownTimeout } from '#src/workspace/place-store.ts';
import { useDeadline } from '#storybook/src/hooks/use-deadline.ts';
import type { ProjectGithub, RepositoryRow } from '#storybook/src/lib/github/project-github.ts';

const repositoryApi = {
  read: (groupId: string) => rpc.projects.get({ groupId }),
  select: rpc.github.selectRepository,
};

/** Links it, or replaces the one that is linked. A link that failed before doesn't matter then. */
export async function linkRepository(
  groupId: string,
  viewerId: string,
  repository: Pick<RepositoryRow, 'id' | 'page'>,
) {
  await linkProjectRepository(groupId, repository, repositoryApi);
  await refetchProject(groupId);
  clearRepositoryLink(viewerId, groupId);
}

export async function addRepository(groupId: string, { id, page }: RepositoryRow) {
  const choice = { groupId, repositoryId: id, page, additional: true };
  await repositoryApi.select(choice);
  await refetchProject(groupId);
}

export const useViewer = () => usePlace(({ me }) => me?.id) ?? '';

/** Whether the person decides which repositories the project has: nobody does during a timeout. */
export function useLinksRepositories(groupId: string): boolean {
  const isOut = useDeadline(usePlace(ownTimeout));
  const may = useProject(
    groupId,
    ({ isEditable, data }) => isEditable && !!data?.canManage && data.access.repos,
  );
  return may && !isOut;
}

/** The connection of the project's server; connecting it is for the server's settings. */
export function useProjectGithub(groupId: string, onLeave: () => void): ProjectGithub | undefined {
  const serverId = useProject(groupId, ({ data }) => data?.serverId);
  const viewerId = useViewer();
  // Connected or let go in the settings: what was listed before doesn't count any more.
  const verifiedAt = usePlace(({ server }) => server?.github_org?.verifiedAt);
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever leaves is asked when they do
  return useMemo(() => {
    if (!serverId || !viewerId) return;
    const serverSettings = () => {
      onLeave();
      openSettings('server-connections', 'server-github');
    };
    return projectGithubClient({ serverId, viewerId, serverSettings });
  }, [serverId, viewerId, verifiedAt]);
}

/** A repository that was chosen for a new project, and that isn't linked yet. */
export function useFailedLink(groupId: string): RepositoryLink | undefined {
  const viewerId = useViewer();
  const text = useSyncExternalStore(subscribeRepositoryLink, () =>
    viewerId && groupId && !isLinking(viewerId, groupId)
      ? readRepositoryLink(viewerId, groupId)
      : undefined,
  );
  const isKnown = useProject(groupId, ({ data }) => !!data);
  const isLinked = useProject(groupId, ({ data }) => !!data?.repository?.current);
  useEffect(() => {
    // Somebody has linked one elsewhere: unlinked later, it would pass for a failure.
    if (isLinked && text !== undefined) clearRepositoryLink(viewerId, groupId);
  }, [isLinked, text, viewerId, groupId]);
  return useMemo(
    () => (isKnown && !isLinked ? parseRepositoryLink(text) : undefined),
    [text, isKnown, isLinked],
  );
}
