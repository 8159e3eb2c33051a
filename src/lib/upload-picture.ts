import { upload } from '#src/lib/upload.ts';

/** Stores a picture that everybody will see, and gives its key. One that can't be drawn would leave a hole. */
export async function uploadPicture(file: File): Promise<string> {
  const drawn = await createImageBitmap(file).catch(() => {
    throw new Error("This picture can't be shown. Try another one.");
  });
  drawn.close();
  const [key = ''] = (await upload(file)).split('/');
  return key;
}
