/**
 * The files that are to go out with each channel's next message.
 *
 * They belong to the signed-in person, not to a pane: whoever looks into another channel meanwhile
 * finds them as they were, or further on.
 */

import type { Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import type { SentFile } from '#src/chat/sending/create-send.ts';
import { INLINE_TYPES } from '#src/lib/upload.ts';

export const MAX_FILES = 10;
export const MAX_BYTES = 26_214_400;

export type Upload = {
  id: string;
  file: File;
  state: 'uploading' | 'done' | 'error';
  /** Where it is stored, and its name; empty until then. */
  key: string;
  /** The part that is sent, from 0 to 1. */
  progress: number;
  error?: string;
  /** The address of a picture of it. */
  preview?: string;
  width?: number;
  height?: number;
};

type UploadOptions = {
  upload: (file: File, onProgress: (part: number) => void, signal: AbortSignal) => Promise<string>;
  /** Tells that a file was one too many. */
  tellFull: () => void;
  measure: (file: File) => Promise<{ width: number; height: number }>;
};

const NONE: readonly Upload[] = [];

export function createUploads({ upload, tellFull, measure }: UploadOptions) {
  const watchers = createWatchers();
  const running = new Map<string, AbortController>();
  let channels: ReadonlyMap<string, readonly Upload[]> = new Map();

  const of = (channelId: string) => channels.get(channelId) ?? NONE;
  const freeIn = (channelId: string) =>
    MAX_FILES - of(channelId).filter(({ state }) => state !== 'error').length;

  function set(channelId: string, uploads: readonly Upload[]) {
    const next = new Map(channels);
    if (uploads.length) next.set(channelId, uploads);
    else next.delete(channelId);
    channels = next;
    watchers.notify();
  }

  function change(channelId: string, id: string, patch: Partial<Upload>) {
    const uploads = of(channelId);
    if (!uploads.some((each) => each.id === id)) return;
    set(
      channelId,
      uploads.map((each) => (each.id === id ? { ...each, ...patch } : each)),
    );
  }

  async function start(channelId: string, { id, file }: Upload) {
    const controller = new AbortController();
    running.set(id, controller);
    const { signal } = controller;
    try {
      const key = await upload(file, (progress) => change(channelId, id, { progress }), signal);
      change(channelId, id, { key, state: 'done' });
    } catch (failure) {
      const error = failure instanceof Error ? failure.message : 'Upload failed';
      if (!signal.aborted) change(channelId, id, { state: 'error', error });
    } finally {
      if (running.get(id) === controller) running.delete(id);
    }
  }

  function begin(channelId: string, file: File): Upload {
    const made = { id: crypto.randomUUID(), file, key: '', progress: 0 };
    if (file.size > MAX_BYTES) return { ...made, state: 'error', error: 'Over the 25 MB limit' };
    const picture = INLINE_TYPES.includes(file.type);
    if (picture) {
      measure(file).then(
        (size) => change(channelId, made.id, size),
        () => {
          // It goes out all the same, only nobody knows how large it will show.
        },
      );
    }
    return {
      ...made,
      state: 'uploading',
      ...(picture && { preview: URL.createObjectURL(file) }),
    };
  }

  function release({ id, preview }: Upload) {
    running.get(id)?.abort();
    running.delete(id);
    if (preview) URL.revokeObjectURL(preview);
  }

  /** Takes them out, with all that belongs to them. */
  function remove(channelId: string, ids: ReadonlySet<string>) {
    const uploads = of(channelId);
    for (const each of uploads) if (ids.has(each.id)) release(each);
    set(
      channelId,
      uploads.filter(({ id }) => !ids.has(id)),
    );
  }

  return {
    subscribe: watchers.add as (notify: () => void) => Release,
    of,

    attach(channelId: string, files: Iterable<File>) {
      let free = freeIn(channelId);
      for (const file of files) {
        if (free-- <= 0) return tellFull();
        const made = begin(channelId, file);
        set(channelId, [...of(channelId), made]);
        if (made.state === 'uploading') void start(channelId, made);
      }
    },

    retry(channelId: string, id: string) {
      const failed = of(channelId).find((each) => each.id === id && each.state === 'error');
      if (!failed) return;
      // Others may have taken its place.
      if (freeIn(channelId) <= 0) return tellFull();
      change(channelId, id, { state: 'uploading', progress: 0, error: undefined });
      void start(channelId, failed);
    },

    remove,

    /** Another person is signed in. */
    clear() {
      for (const uploads of channels.values()) uploads.forEach(release);
      channels = new Map();
      watchers.notify();
    },
  };
}

/** What goes out with the message. */
export const toSent = ({ key, width, height }: Upload): SentFile => ({
  key,
  ...(width && height && { width, height }),
});
