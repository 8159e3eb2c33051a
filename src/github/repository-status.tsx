/*
 * Shows two troubles with a project's repository through the same status component: a link that
 * failed, and a linked repository that is no longer current. The first follows the open channel
 * and offers another try or the repository dialog. The second gets its project from the caller and
 * leads to that project's context.
 */
import {
  linkRepository,
  useFailedLink,
  useLinksRepositories,
  useViewer,
} from '#src/github/project-repository.ts';
import { ProjectRepositoryDialog } from '#src/github/repository-dialog.tsx';
import { useProject } from '#src/projects/use-project.ts';
import { moveIn } from '#src/projects/where/place-in-project.ts';
import { choose } from '#src/projects/where/where.ts';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { usePlace } from '#src/workspace/place.ts';
import { ProjectRepositoryStatus } from '#storybook/src/components/app/github/project-repository-status.tsx';

type ProjectProps = { groupId: string };

/** Across the window while the repository of the open project couldn't be linked. */
export function FailedLinkBanner() {
  // A channel that is no project gives undefined, and the banner then draws nothing.
  const groupId = usePlace(({ channel }) => (channel?.bot_project ? channel._id : undefined));
  // The key makes a fresh FailedLink for each project, so no state is carried from one to the
  // next.
  return groupId && <FailedLink key={groupId} groupId={groupId} />;
}

function FailedLink({ groupId }: ProjectProps) {
  const failed = useFailedLink(groupId);
  const links = useLinksRepositories(groupId);
  const viewerId = useViewer();
  return (
    <ProjectRepositoryStatus
      pending={failed?.fullName}
      onRetry={links && failed ? () => linkRepository(groupId, viewerId, failed) : undefined}
      onSettings={links ? () => openDialog(ProjectRepositoryDialog, { groupId }) : undefined}
    />
  );
}

/** Beside the project's name once its repository is out of reach. */
export function StaleRepository({ groupId }: ProjectProps) {
  // Only an explicit false counts: while the data loads, or without a repository, there is no name
  // to pass on.
  const linked = useProject(groupId, ({ data }) =>
    data?.repository?.current === false ? data.repository.full_name : undefined,
  );
  return (
    <ProjectRepositoryStatus
      stale
      linked={linked}
      onSettings={() => moveIn(groupId, (where) => choose(where, 'context'))}
    />
  );
}
