/*
 * Lists a project's files in folders by thread, and lets a person open, show, rename and remove
 * them. Opening and showing go through `ask`, which reads the file anew and keeps the outcome in
 * the single `asked` state, so at most one row is open or marked as gone. Renaming and removing go
 * through `change` instead, which tells the outcome in a toast and leaves `rows` to the parent.
 */
import { useRef, useState } from 'react';
import type { LibraryFile, OpenedLibraryFile } from '#backend/records/project.ts';
import { sayError } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { showSource } from '#src/projects/files/file-source.ts';
import { folderOf, PROJECT_CHAT, projectFileTree } from '#src/projects/files/file-tree.ts';
import { useProject } from '#src/projects/use-project.ts';
import { Files } from '#storybook/src/components/app/message/files.tsx';
import { ProjectFileFolder } from '#storybook/src/components/app/project/files/project-file-folder.tsx';
import { ProjectFileRow } from '#storybook/src/components/app/project/files/project-file-row.tsx';
import { fileUrl } from '#storybook/src/lib/file-url.ts';
import { INLINE_TYPES } from '#storybook/src/lib/image-types.ts';
import { toast } from '#storybook/src/lib/toast.ts';

type FileRowsProps = { groupId: string; rows: readonly LibraryFile[] };

/** The row that was asked about last, and how that stands. */
type Asked = {
  fileId?: string;
  pending?: boolean;
  open?: OpenedLibraryFile;
  gone?: boolean;
};

export function FileRows({ groupId, rows }: FileRowsProps) {
  const list = useRef<HTMLUListElement>(null);
  const [asked, setAsked] = useState<Asked>({});
  const canEdit = useProject(groupId, ({ data }) => !!data?.canEdit);
  // Filters and maps in one pass, since `flatMap` drops empty arrays: an archived thread `a` and
  // an open thread `b` give just `a`.
  const archived = useProject(
    groupId,
    ({ data }) => data?.threads.flatMap((thread) => (thread.archived ? thread.id : [])) ?? [],
  );

  // False once the list has left the page or lies in an inert part of it, so that a late answer
  // doesn't act on a view the person has left.
  const isHere = () => !!list.current?.isConnected && !list.current.closest('[inert]');

  /** One at a time: reads the file anew, for it may be gone. */
  async function ask(fileId: string, use: (file: OpenedLibraryFile) => Promise<Asked> | Asked) {
    if (asked.pending) return;
    setAsked({ fileId, pending: true });
    let next: Asked;
    try {
      const file = await rpc.projects.file({ groupId, fileId });
      // Lands in the catch below, so a missing file and a failed call look the same to the person.
      if (!file) throw new Error('Source unavailable');
      if (!isHere()) return setAsked({});
      next = await use(file);
    } catch {
      // Also reached when `use` throws, as `showSource` does if the thread is no longer there.
      next = { fileId, gone: true };
    }
    setAsked(next);
  }

  const row = (file: LibraryFile, nested: boolean) => {
    const { fileId, name, type, threadId, authorName: by, sharedAt: at } = file;
    const isAsked = asked.fileId === fileId;
    const open = isAsked ? asked.open : undefined;
    return (
      <ProjectFileRow
        key={fileId}
        id={fileId}
        name={name}
        image={INLINE_TYPES.includes(type)}
        from={folderOf(file)}
        by={by}
        at={at}
        archived={threadId !== undefined && archived.includes(threadId)}
        nested={nested}
        open={!!open}
        busy={!!asked.pending}
        notice={isAsked && asked.gone ? 'This file isn’t available any more.' : undefined}
        onOpen={() => {
          if (open) setAsked({});
          else void ask(fileId, (read) => ({ fileId, open: read }));
        }}
        onShowInChat={() =>
          void ask(fileId, async (read) => {
            // `showSource` refetches the project before it moves, so it has to ask once more
            // whether the person is still here.
            await showSource(read, { isCurrent: isHere, returns: true });
            return {};
          })
        }
        onRename={canEdit ? (next) => rename(file, next) : undefined}
        onRemove={canEdit ? () => void remove(file) : undefined}
      >
        {open && (
          <Files
            files={[{ ...open, name, url: fileUrl(open.url, name) }]}
            inlineTypes={INLINE_TYPES}
          />
        )}
      </ProjectFileRow>
    );
  };

  // The tree puts the project chat's group first, yet it is drawn last and without a folder, which
  // is why it is filtered out below and then found again by name.
  const folders = projectFileTree(rows);
  return (
    <ul ref={list}>
      {folders
        .filter(({ name }) => name !== PROJECT_CHAT)
        .map(({ name, files }) => (
          <ProjectFileFolder key={name} name={name} count={files.length}>
            {files.map((file) => row(file, true))}
          </ProjectFileFolder>
        ))}
      {folders.find(({ name }) => name === PROJECT_CHAT)?.files.map((file) => row(file, false))}
    </ul>
  );
}

/**
 * The undo keeps the `name` from before the change: after `a.txt` became `b.txt`, it renames the
 * file to `a.txt` again.
 */
const rename = ({ groupId, fileId, name }: LibraryFile, next: string) =>
  change(
    () => rpc.projects.fileRename({ groupId, fileId, name: next }),
    `Renamed to ${next}.`,
    () => rpc.projects.fileRename({ groupId, fileId, name }),
  );

const remove = ({ groupId, fileId, name }: LibraryFile) =>
  change(
    () => rpc.projects.fileRemove({ groupId, fileId }),
    `Removed ${name} from the library.`,
    () => rpc.projects.fileRestore({ groupId, fileId }),
  );

async function change(run: () => Promise<void>, told: string, undo?: () => Promise<void>) {
  try {
    await run();
    // The undo runs through `change` too, but is given no undo of its own, so its toast offers no
    // further action.
    toast(told, undo && { action: { label: 'Undo', onClick: () => change(undo, 'Undone.') } });
  } catch (failure) {
    toast.error(sayError(failure, 'That didn’t work. Try again.'));
  }
}
