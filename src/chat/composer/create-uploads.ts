/**
 * The files that are to go out with each channel's next message.
 *
 * They belong to the signed-in person, not to a pane: whoever looks into another channel meanwhile
 * finds them as they were, or further on. Those that are stored outlive the page.
 */

import type { UnsentFile } from '#app/stores/unsent.ts';
import { isHeavy, type PictureSize } from '#common/picture-size.ts';
import type { Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import type { SentFile } from '#src/chat/sending/create-send.ts';
import { INLINE_TYPES } from '#storybook/src/lib/image-types.ts';

export const MAX_FILES = 10;
export const MAX_BYTES = 26_214_400;

export type Upload = {
  id: string;
  file: Pick<File, 'name' | 'type' | 'size'>;
  /** What it is read from, where it was chosen in this page. */
  source?: File;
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
  /** Fails for what can't be drawn. */
  measure: (file: File) => Promise<PictureSize & { preview?: Blob | undefined }>;
  /** What was stored for a channel before this page began. */
  load: (channelId: string) => readonly UnsentFile[];
  save: (channelId: string, files: UnsentFile[]) => void;
  /** Where a stored picture is read. */
  pictureOf: (key: string) => string;
};

const NONE: readonly Upload[] = [];

export function createUploads(options: UploadOptions) {
  const { upload, tellFull, measure } = options;
  const watchers = createWatchers();
  const running = new Map<string, AbortController>();
  let channels: ReadonlyMap<string, readonly Upload[]> = new Map();

  function of(channelId: string): readonly Upload[] {
    const held = channels.get(channelId);
    if (held) return held;
    const kept = options.load(channelId).map((file) => restore(file, options.pictureOf));
    const found = kept.length ? kept : NONE;
    // Nobody is told: whoever asks for the first time sees no change.
    channels = new Map(channels).set(channelId, found);
    return found;
  }

  function keep(channelId: string) {
    const stored = of(channelId).filter(({ state }) => state === 'done');
    options.save(
      channelId,
      stored.map(({ key, file: { name, type, size }, width, height }) => ({
        ...{ key, name, type, size },
        ...(width && height && { width, height }),
      })),
    );
  }

  const freeIn = (channelId: string) =>
    MAX_FILES - of(channelId).filter(({ state }) => state !== 'error').length;

  function set(channelId: string, uploads: readonly Upload[]) {
    channels = new Map(channels).set(channelId, uploads);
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

  async function start(channelId: string, { id, source }: Upload) {
    if (!source) return;
    const controller = new AbortController();
    running.set(id, controller);
    const { signal } = controller;
    try {
      const key = await upload(source, (progress) => change(channelId, id, { progress }), signal);
      change(channelId, id, { key, state: 'done' });
      keep(channelId);
    } catch (failure) {
      const error = failure instanceof Error ? failure.message : 'Upload failed';
      if (!signal.aborted) change(channelId, id, { state: 'error', error });
    } finally {
      if (running.get(id) === controller) running.delete(id);
    }
  }

  function begin(channelId: string, file: File): Upload {
    const made = { id: crypto.randomUUID(), file, source: file, key: '', progress: 0 };
    if (file.size > MAX_BYTES) return { ...made, state: 'error', error: 'Over the 25 MB limit' };
    const picture = INLINE_TYPES.includes(file.type);
    if (picture) {
      measure(file).then(
        ({ preview, ...size }) => {
          if (!of(channelId).some(({ id }) => id === made.id)) return;
          const shown = preview && { preview: URL.createObjectURL(preview) };
          change(channelId, made.id, { ...size, ...shown });
        },
        () => {
          // It goes out all the same, only nobody knows how large it will show.
        },
      );
    }
    return { ...made, state: 'uploading' };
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
    keep(channelId);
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

function restore(
  { width, height, key, ...file }: UnsentFile,
  pictureOf: (key: string) => string,
): Upload {
  const isLight = !width || !height || !isHeavy({ width, height });
  return {
    ...{ id: crypto.randomUUID(), file, key, state: 'done', progress: 1 },
    ...(INLINE_TYPES.includes(file.type) && isLight && { preview: pictureOf(key) }),
    ...(width && height && { width, height }),
  };
}

/** What goes out with the message. */
export const toSent = ({ key, width, height }: Upload): SentFile => ({
  key,
  ...(width && height && { width, height }),
});
