/*
 * Takes the person from an attention item to the place in its project where they can respond. The
 * backend first turns the item into a source, then the project is fetched anew, and the place
 * changes only if the source still stands in it. A source that is gone throws, and the caller has
 * to tell the person.
 */
import type { AttentionItem, AttentionSource, Project } from '#backend/records/project.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { getProject, refetchProject } from '#src/projects/use-project.ts';
import { openProject } from '#src/projects/where/place-in-project.ts';
import { type AttentionTarget, land } from '#src/projects/where/where.ts';

const gone = () => new Error('Source unavailable');

/**
 * Leads to what waits for the person, if that is still how it stands.
 *
 * `isCurrent` tells whether they still want it: otherwise it stops without a word. `onLeave` runs just
 * before they go.
 */
export async function openAttention(
  item: AttentionItem,
  isCurrent: () => boolean,
  onLeave: () => void,
) {
  const { subject, generation, at } = item;
  const source = await rpc.projects.attentionOpen({ subject, generation });
  if (!isCurrent()) return;
  if (!source) throw gone();
  const { room, groupId } = source;
  await refetchProject(groupId);
  // Asked again after the second wait, since the wish can lapse during either one.
  if (!isCurrent()) return;
  const { data: project } = getProject(groupId);
  const recordUrl = project ? urlOf(project, source) : undefined;
  if (!project?.initialized || !isThere(project, source)) throw gone();
  // The record's present URL goes along, so that it can be told later whether the record still
  // points to the same pull request.
  const target: AttentionTarget = { ...source, at, ...(recordUrl && { recordUrl }) };
  // Comes before the place changes, while the caller can still read where its list was scrolled
  // to.
  onLeave();
  openProject({ room, groupId }, (where) => land(where, target, project));
}

const urlOf = ({ records }: Project, { recordId }: AttentionSource) =>
  records.find(({ id }) => id === recordId)?.url;

function isThere({ records, threads }: Project, source: AttentionSource): boolean {
  const { kind, recordId, groupId, channelId } = source;
  const record = records.find(({ id }) => id === recordId);
  switch (kind) {
    case 'question':
      return record?.kind === 'decision' && record.status === 'pending';
    case 'approval':
      // The approval belongs to the project's own channel or to a thread, and a thread counts only
      // while this project is its parent.
      return (
        channelId === groupId ||
        threads.some(({ id, parentId }) => id === channelId && parentId === groupId)
      );
    case 'pr_failure':
    case 'pr_comment':
      return record?.kind === 'pull_request' && !!record.url;
    case 'docs':
      return true;
  }
}
