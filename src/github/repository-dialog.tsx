/*
 * Lets a person choose a repository for one project, either in place of the linked one or, with
 * `additional`, beside it. The picker appears once both the GitHub client and the link flag are
 * there. Its choice goes to addRepository or linkRepository, and only the second needs the
 * viewer's id.
 */
import {
  addRepository,
  linkRepository,
  useLinksRepositories,
  useProjectGithub,
  useViewer,
} from '#src/github/project-repository.ts';
import { useProject } from '#src/projects/use-project.ts';
import { useCloseWithout } from '#src/workspace/dialogs.tsx';
import { RepositoryPickerDialog } from '#storybook/src/components/app/github/repository-picker-dialog.tsx';

type ProjectRepositoryDialogProps = {
  groupId: string;
  /** One more, beside the linked one. */
  additional?: boolean;
  onClose: () => void;
};

export function ProjectRepositoryDialog({
  groupId,
  additional = false,
  onClose,
}: ProjectRepositoryDialogProps) {
  const links = useLinksRepositories(groupId);
  const github = useProjectGithub(groupId, onClose);
  const viewerId = useViewer();
  const current = useProject(groupId, ({ data }) => data?.repository?.full_name);
  const repos = useProject(groupId, ({ data }) => data?.repos ?? []);
  useCloseWithout(links, onClose);
  // This return stands after the hooks, since React needs them to run in the same order at each
  // drawing.
  if (!github || !links) return null;
  return (
    <RepositoryPickerDialog
      github={github}
      additional={additional}
      alreadyAdded={additional ? repos : []}
      current={additional ? undefined : current}
      onSelect={(repository) =>
        additional
          ? addRepository(groupId, repository)
          : linkRepository(groupId, viewerId, repository)
      }
      onClose={onClose}
    />
  );
}
