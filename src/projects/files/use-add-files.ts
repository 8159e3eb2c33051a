/*
 * Uploads files ten at a time and sends one chat message for each ten, while a row per file shows
 * its progress. The files of a batch upload side by side, but the next batch starts only after the
 * message before it was sent. A failure drops all rows and the batches still to come; messages
 * already sent stay.
 */
import { useRef, useState } from 'react';
import { newClientKey } from '#src/lib/backend/client-key.ts';
import { sayError } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { onceMore } from '#src/lib/backend/once-more.ts';
import { upload } from '#src/lib/upload.ts';
import type { AddingFile } from '#storybook/src/components/app/project/files/project-files-adding.tsx';
import { toast } from '#storybook/src/lib/toast.ts';

/** As many as a message takes. */
const BATCH = 10;
const TEXT_LENGTH = 2_000;

/** Uploads files and posts them into the project's chat, ten with each message. */
export function useAddFiles(groupId: string) {
  const [adding, setAdding] = useState<readonly AddingFile[]>([]);
  // A ref, as a second call before the next render has to see it too.
  const running = useRef(false);
  const count = useRef(0);

  async function add(files: readonly File[]) {
    if (!files.length || running.current) return;
    running.current = true;
    const rows = files.map((file) => ({
      file,
      row: { id: ++count.current, name: file.name, progress: 0 },
    }));
    setAdding(rows.map(({ row }) => row));
    try {
      // 23 files make messages of 10, 10 and 3.
      for (let at = 0; at < rows.length; at += BATCH) {
        const batch = rows.slice(at, at + BATCH);
        await addBatch(batch);
        const done = new Set(batch.map(({ row }) => row.id));
        setAdding((held) => held.filter(({ id }) => !done.has(id)));
      }
    } catch (failure) {
      toast.error(sayError(failure, 'Couldn’t add the files. Try again.'));
      setAdding([]);
    } finally {
      running.current = false;
    }
  }

  async function addBatch(batch: { file: File; row: AddingFile }[]) {
    const stored = await Promise.all(
      batch.map(async ({ file, row }) => {
        const path = await upload(file, (progress) =>
          setAdding((held) => held.map((one) => (one.id === row.id ? { ...one, progress } : one))),
        );
        // Only the first slash splits: "k1/a/b.png" gives key "k1" and name "a/b.png".
        const end = path.indexOf('/');
        return { key: path.slice(0, end), name: path.slice(end + 1) };
      }),
    );
    const names = stored.map(({ name }) => name).join(', ');
    // Built once, outside the callback, so that a repeated send carries the same key.
    const message = {
      channelId: groupId,
      text: `Added to the library: ${names}`.slice(0, TEXT_LENGTH),
      files: stored,
      key: newClientKey(),
    };
    await onceMore(() => rpc.messages.send(message));
  }

  return { adding, add };
}
