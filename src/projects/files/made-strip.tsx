/*
 * Shows up to twelve files shared by a project's bots, and leads to the message of the one chosen.
 * The list comes from one query and each image's thumbnail from a query of its own. `pending`
 * holds the id being opened until `showSource` settles, and further clicks are ignored meanwhile.
 */
import { useState } from 'react';
import type { LibraryFile } from '#backend/records/project.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { showSource } from '#src/projects/files/file-source.ts';
import { useProject } from '#src/projects/use-project.ts';
import { ProjectMade } from '#storybook/src/components/app/project/files/project-made.tsx';
import { Picture } from '#storybook/src/components/ui/picture.tsx';
import { fileUrl } from '#storybook/src/lib/file-url.ts';
import { INLINE_TYPES } from '#storybook/src/lib/image-types.ts';
import { toast } from '#storybook/src/lib/toast.ts';

const SHOWN = 12;
/**
 * One array for all renders, so `files` keeps its identity while there is no data.
 */
const NONE: LibraryFile[] = [];

/** What the bots of a project have made lately. */
export function ProjectMadeStrip({ groupId }: { groupId: string }) {
  const enabled = useProject(groupId, ({ data }) => !!data?.initialized);
  const input = { groupId, source: 'bot', limit: SHOWN } as const;
  const { data } = useQuery('projects.files', input, { enabled });
  const [pending, setPending] = useState<string>();
  const files = data?.files ?? NONE;

  async function open(fileId: string) {
    if (pending) return;
    setPending(fileId);
    try {
      const file = files.find((one) => one.fileId === fileId);
      // Ends in the same notice as a failure of `showSource`.
      if (!file) throw new Error('Source unavailable');
      await showSource(file);
    } catch {
      toast.error('This file isn’t available any more.');
    } finally {
      // Runs after a failure too, or the strip would ignore clicks from then on.
      setPending(undefined);
    }
  }

  return (
    <ProjectMade
      items={files.map(({ fileId: id, name, type, sharedAt: at, threadName: from }) => {
        return { id, name, type, at, from };
      })}
      pending={pending}
      onOpen={({ id }) => void open(id)}
      thumb={({ id, type }) =>
        INLINE_TYPES.includes(type) && <Thumb groupId={groupId} fileId={id} />
      }
    />
  );
}

function Thumb(file: { groupId: string; fileId: string }) {
  // The address is taken from `projects.file`, so each thumbnail asks for its file and draws
  // nothing until the answer is there.
  const { data } = useQuery('projects.file', file);
  if (!data?.url) return null;
  const url = fileUrl(data.url, data.name);
  return <Picture src={url} alt="" loading="lazy" className="size-full object-cover" />;
}
