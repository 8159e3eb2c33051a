/** What the bots of a project start a thread with, section by section. */
import { FolderGit2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { KeptTexts } from '#src/drafts/kept-texts.tsx';
import {
  linkRepository,
  useLinksRepositories,
  useProjectGithub,
  useViewer,
} from '#src/github/project-repository.ts';
import { ProjectRepositoryDialog } from '#src/github/repository-dialog.tsx';
import { saying } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { refetchProject, useIsEditable, useProject } from '#src/projects/use-project.ts';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { offer } from '#src/workspace/features.ts';
import { RepositoryPickerInline } from '#storybook/src/components/app/github/repository-picker-inline.tsx';
import { ProjectInstructions } from '#storybook/src/components/app/project/context/project-instructions.tsx';
import { ProjectMemory } from '#storybook/src/components/app/project/context/project-memory.tsx';
import { ProjectRepositories } from '#storybook/src/components/app/project/context/project-repositories.tsx';
import { ProjectSection } from '#storybook/src/components/app/project/project-section.tsx';

type ProjectProps = { groupId: string };

/**
 * Passed to `useProjectGithub` by the inline picker, which has nothing to do when called back; a
 * constant stays the same function over renders.
 */
const stay = () => {};

/**
 * `links`, whether the viewer may link repositories, governs the whole section: without it the
 * view gets no handler for choosing or adding, and no picker. The picker is passed as a function
 * because the view supplies what to show when there is nothing to pick from.
 */
export function Repositories({ groupId }: ProjectProps) {
  // Before the project's data is there, `repos` is an empty list, while the other two are
  // undefined.
  const held = useProject(groupId, ({ data }) => ({
    repository: data?.repository,
    repos: data?.repos ?? [],
    serverRepo: data?.serverRepo,
  }));
  const links = useLinksRepositories(groupId);
  // Returns a handler and opens nothing by itself. Choosing and adding share one dialog, told
  // apart by `additional`.
  const open = (additional: boolean) =>
    links ? () => openDialog(ProjectRepositoryDialog, { groupId, additional }) : undefined;
  return (
    <ProjectSection
      prominent
      icon={<FolderGit2 />}
      label="Repositories"
      description="Code that bots fetch when a thread needs it."
    >
      <ProjectRepositories
        {...held}
        canEdit={links}
        onChoose={open(false)}
        onAdd={open(true)}
        onRemove={async (remove) => {
          await saying(rpc.projects.repos({ groupId, remove }), 'Couldn’t save.');
          // Fetched after the save has been awaited, so that the list read here already reflects
          // the removal.
          await refetchProject(groupId);
        }}
        picker={links ? (empty) => <Picker groupId={groupId} empty={empty} /> : undefined}
      />
    </ProjectSection>
  );
}

function Picker({ groupId, empty }: ProjectProps & { empty: ReactNode }) {
  const github = useProjectGithub(groupId, stay);
  const viewerId = useViewer();
  // Without anything from `useProjectGithub`, the section's own empty content is shown; the picker
  // gets the same content as its fallback.
  if (!github) return empty;
  return (
    <RepositoryPickerInline
      github={github}
      fallback={empty}
      onSelect={(repository) => linkRepository(groupId, viewerId, repository)}
    />
  );
}

export function Instructions({ groupId }: ProjectProps) {
  const instructions = useProject(groupId, ({ data }) => data?.instructions ?? '');
  // Opening the settings needs both this offer and the right to edit; if either is missing, the
  // view gets no handler.
  const openSettings = offer('openProjectSettings');
  const canEdit = useIsEditable(groupId);
  return (
    <ProjectInstructions
      instructions={instructions}
      onOpenSettings={canEdit && openSettings ? () => openSettings(groupId) : undefined}
    />
  );
}

/**
 * `KeptTexts` is keyed by the project, and keeps what somebody has begun to write when they leave
 * the channel and return before saving.
 */
export function Memory({ groupId }: ProjectProps) {
  const files = useProject(groupId, ({ data }) => data?.memoryFiles ?? []);
  return (
    <KeptTexts of={groupId}>
      <ProjectMemory
        files={files}
        canEdit={useIsEditable(groupId)}
        onChange={async (change) => {
          // The refetch runs whether or not the save succeeded, so after a failure the files shown
          // are again those that are stored. There is no `catch`, so a rejection still reaches
          // `ProjectMemory` through the promise of `onChange`.
          try {
            await saying(rpc.projects.memory({ groupId, ...change }), 'Couldn’t save.');
          } finally {
            await refetchProject(groupId);
          }
        }}
      />
    </KeptTexts>
  );
}
