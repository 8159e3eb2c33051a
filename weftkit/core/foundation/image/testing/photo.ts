/** Photos for tests, which differ at each corner. */
const CORNERS = ['#f00', '#0f0', '#00f', '#ff0'] as const;
const NAMES = ['red', 'green', 'blue', 'yellow'] as const;

type PhotoOptions = {
  readonly width?: number;
  readonly height?: number;
  /** A JPEG that says it was taken with the camera turned clockwise. */
  readonly sideways?: boolean;
  /** Whether its lower right quarter is transparent. */
  readonly transparent?: boolean;
};

/** Red and green above, blue and yellow below. */
export async function createPhoto({
  width = 400,
  height = 300,
  sideways = false,
  transparent = false,
}: PhotoOptions = {}) {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext('2d');
  for (const [corner, colour] of CORNERS.entries()) {
    if (!context || (transparent && corner === 3)) break;
    context.fillStyle = colour;
    context.fillRect(
      ((corner % 2) * width) / 2,
      ((corner >> 1) * height) / 2,
      width / 2,
      height / 2,
    );
  }
  const type = sideways ? 'image/jpeg' : 'image/png';
  const blob = await new Promise<Blob | null>((done) => canvas.toBlob(done, type, 1));
  if (!blob) throw new Error('No photo');
  return URL.createObjectURL(sideways ? await turnedByItsData(blob) : blob);
}

/** The colours at the four corners of a picture, row by row. */
export async function cornersOf(file: Blob) {
  const picture = await createImageBitmap(file);
  const { width, height } = picture;
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d');
  context?.drawImage(picture, 0, 0);
  const at = (x: number, y: number) => {
    const [red = 0, green = 0, , alpha = 0] =
      context?.getImageData(Math.round(x), Math.round(y), 1, 1).data ?? [];
    if (alpha < 128) return 'nothing';
    if (red > 128) return green > 128 ? NAMES[3] : NAMES[0];
    return green > 128 ? NAMES[1] : NAMES[2];
  };
  const corners = [at(1, 1), at(width - 2, 1), at(1, height - 2), at(width - 2, height - 2)];
  return { width, height, corners: corners.join(' ') };
}

/** The least that a camera writes: one entry, which tells that the picture is to be turned clockwise. */
async function turnedByItsData(photo: Blob) {
  const exif = [
    ...[0xff, 0xe1, 0, 34],
    ...[0x45, 0x78, 0x69, 0x66, 0, 0],
    ...[0x4d, 0x4d, 0, 42, 0, 0, 0, 8, 0, 1],
    ...[0x01, 0x12, 0, 3, 0, 0, 0, 1, 0, 6, 0, 0],
    ...[0, 0, 0, 0],
  ];
  const bytes = new Uint8Array(await photo.arrayBuffer());
  return new Blob([bytes.slice(0, 2), new Uint8Array(exif), bytes.slice(2)], { type: photo.type });
}
