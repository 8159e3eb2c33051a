import type { LibraryFile } from '#backend/records/project.ts';
import { groupBy } from '#common/group-by.ts';

export const PROJECT_CHAT = 'Project chat';

type Folder = { name: string; files: LibraryFile[] };

export const folderOf = ({ threadName }: LibraryFile): string => threadName?.trim() || PROJECT_CHAT;

/** Files by the thread that they were shared in, those of the project's own chat first. */
export function projectFileTree(files: readonly LibraryFile[]): Folder[] {
  const isChat = ({ name }: Folder) => name === PROJECT_CHAT;
  return [...groupBy(files, folderOf)]
    .map(([name, held]) => ({ name, files: held }))
    .sort((a, b) => Number(isChat(b)) - Number(isChat(a)) || a.name.localeCompare(b.name));
}
