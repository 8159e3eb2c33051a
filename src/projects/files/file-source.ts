import type { LibraryFile } from '#backend/records/project.ts';
import { getProject, refetchProject } from '#src/projects/use-project.ts';
import { moveIn } from '#src/projects/where/place-in-project.ts';
import { openFileSource, openMessage } from '#src/projects/where/where.ts';

/**
 * Shows a file's message, as long as its thread is there.
 *
 * @param isCurrent whether the person still sees what they asked from
 * @param returns with a way back to the library
 */
export async function showSource(
  file: LibraryFile,
  {
    isCurrent = () => true,
    returns = false,
  }: { isCurrent?: () => boolean; returns?: boolean } = {},
) {
  const { groupId, channelId, messageId: id, sharedAt: at } = file;
  await refetchProject(groupId);
  const { data } = getProject(groupId);
  const isThere =
    channelId === groupId ||
    data?.threads.some((thread) => thread.id === channelId && thread.parentId === groupId);
  if (!data || !isThere || !isCurrent()) throw new Error('Source unavailable');
  moveIn(groupId, (where) =>
    returns
      ? openFileSource(where, file)
      : openMessage(where, groupId, channelId, { id, at, exact: true }),
  );
}
