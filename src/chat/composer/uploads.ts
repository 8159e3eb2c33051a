/*
 * Sets up the page's store of attached files and the hook by which a composer follows those of its
 * channel. Files are loaded from and saved to the channel's unsent things, and the store is
 * cleared when the account changes.
 */
import { useSyncExternalStore } from 'react';
import { isHeavy, isTooLarge } from '#common/picture-size.ts';
import { createUploads, MAX_FILES } from '#src/chat/composer/create-uploads.ts';
import { getUnsent, saveUnsent } from '#src/drafts/drafts.ts';
import { backendUrl, sockets } from '#src/lib/backend/link.ts';
import { upload } from '#src/lib/upload.ts';
import { shrinkPicture } from '#storybook/src/lib/small-pictures/shrink-picture.ts';
import { toast } from '#storybook/src/lib/toast.ts';

const PREVIEW_WIDTH = 160;

export const uploads = createUploads({
  upload,
  tellFull: () => toast.error(`Up to ${MAX_FILES} files per message`, { id: 'too-many-files' }),
  async measure(file) {
    // Judged from the bytes, before the picture is decoded and takes up its full memory.
    if (isTooLarge(new Uint8Array(await file.arrayBuffer())))
      throw new Error('Too large to be shown');
    const picture = await createImageBitmap(file);
    const { width, height } = picture;
    // Frees the decoded picture. Its sizes are read before, because a closed bitmap reports zero.
    picture.close();
    const preview = isHeavy({ width, height }) ? await shrinkPicture(file, PREVIEW_WIDTH) : file;
    return { width, height, preview };
  },
  load: (channelId) => getUnsent(channelId).files ?? [],
  save: (channelId, files) => saveUnsent(channelId, { files }),
  // The parts are encoded one by one to keep the slashes: `a/b c.png` becomes `a/b%20c.png`.
  pictureOf: (key) =>
    backendUrl(`/api/uploads/${key.split('/').map(encodeURIComponent).join('/')}`),
});

sockets.onAccountChange(uploads.clear);

export const useUploads = (channelId: string) =>
  useSyncExternalStore(uploads.subscribe, () => uploads.of(channelId));
