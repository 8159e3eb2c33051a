import type { Backend } from '#backend/local/shared/backend.ts';
import { storeUpload } from '#backend/local/shared/uploads.ts';
import type { Upload } from '#backend/local/storage/rows.ts';

/** Stores a picture that the build has put into the code, as an address with all its bytes. */
export const storePicture = (backend: Backend, name: string, picture: string): Promise<Upload> =>
  storeUpload(backend, {
    name: `${name}.png`,
    type: 'image/png',
    owner_id: '',
    bytes: Buffer.from(picture.slice(picture.indexOf(',') + 1), 'base64'),
  });
