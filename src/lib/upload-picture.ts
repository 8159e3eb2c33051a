import { isHeavy, isTooLarge, readPictureSize } from '#common/picture-size.ts';
import { upload } from '#src/lib/upload.ts';
import { shrinkPicture } from '#storybook/src/lib/small-pictures/shrink-picture.ts';

/** More than any place for such a picture has, on any screen. */
const MAX_WIDTH = 1_600;

/** Stores a picture that everybody will see, and gives its key. One that can't be drawn would leave a hole. */
export async function uploadPicture(file: File): Promise<string> {
  const [key = ''] = (await upload(await readyToShow(file))).split('/');
  return key;
}

async function readyToShow(file: File): Promise<File> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  const size = readPictureSize(bytes);
  if (isTooLarge(bytes)) throw cantShow();
  if (size && isHeavy(size)) {
    const small = await shrinkPicture(file, MAX_WIDTH);
    if (!small) throw cantShow();
    return new File([small], file.name, { type: small.type });
  }
  const drawn = await createImageBitmap(file).catch(() => {
    throw cantShow();
  });
  drawn.close();
  return file;
}

const cantShow = () => new Error("This picture can't be shown. Try another one.");
