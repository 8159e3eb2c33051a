/*
 * Shows the stored record of a pull request and lets it be read again. The record comes from the
 * project's data, and a refresh ends by fetching that data anew.
 */
import { useLinksRepositories, useViewer } from '#src/github/project-repository.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { refetchProject, useIsEditable, useProject } from '#src/projects/use-project.ts';
import type { PullRecord } from '#storybook/src/components/app/project/evidence/judge.ts';
import { ProjectPrSnapshot } from '#storybook/src/components/app/project/evidence/pull-snapshot.tsx';

type PullEvidenceProps = { groupId: string; recordId: string };

/** What the backend has seen of a pull request. */
export function PullEvidence({ groupId, recordId }: PullEvidenceProps) {
  const record = useProject(groupId, ({ data }) => data?.records.find(({ id }) => id === recordId));
  const canEdit = useIsEditable(groupId);
  const canManage = useLinksRepositories(groupId);
  const viewerId = useViewer();
  if (!record) return null;
  // The key mounts the snapshot afresh for another viewer, project, record or address, so no state
  // is carried over. As JSON, ['a', 'bc'] and ['ab', 'c'] stay different.
  return (
    <ProjectPrSnapshot
      key={JSON.stringify([viewerId, groupId, recordId, record.url])}
      record={record}
      canEdit={canEdit}
      canManage={canManage}
      onRefresh={(shown) => refresh(groupId, shown)}
    />
  );
}

async function refresh(groupId: string, { id, version }: PullRecord) {
  await rpc.projects.refreshPullRequestActivity({
    groupId,
    recordId: id,
    expectedVersion: version,
  });
  const project = await rpc.projects.get({ groupId });
  const now = project?.records.find((record) => record.id === id);
  // The version has to grow: with 4 shown, 4 is an error and 5 is passed on.
  if (!now || now.version <= version) throw new Error('The pull request wasn’t read again.');
  await refetchProject(groupId);
  return { version: now.version };
}
