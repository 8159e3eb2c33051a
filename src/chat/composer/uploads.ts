import { useSyncExternalStore } from 'react';
import { createUploads, MAX_FILES } from '#src/chat/composer/create-uploads.ts';
import { getUnsent, saveUnsent } from '#src/drafts/drafts.ts';
import { backendUrl, sockets } from '#src/lib/backend/link.ts';
import { upload } from '#src/lib/upload.ts';
import { toast } from '#storybook/src/lib/toast.ts';

export const uploads = createUploads({
  upload,
  tellFull: () => toast.error(`Up to ${MAX_FILES} files per message`, { id: 'too-many-files' }),
  async measure(file) {
    const picture = await createImageBitmap(file);
    const { width, height } = picture;
    picture.close();
    return { width, height };
  },
  load: (channelId) => getUnsent(channelId).files ?? [],
  save: (channelId, files) => saveUnsent(channelId, { files }),
  pictureOf: (key) =>
    backendUrl(`/api/uploads/${key.split('/').map(encodeURIComponent).join('/')}`),
});

sockets.onAccountChange(uploads.clear);

export const useUploads = (channelId: string) =>
  useSyncExternalStore(uploads.subscribe, () => uploads.of(channelId));
