/**
 * How large a picture is, as its first bytes tell.
 *
 * A file of a few thousand bytes can unfold into a picture that stops every window which draws it. So it is
 * measured before anybody does.
 */

import { isMovingPicture } from '#common/moving-picture.ts';

export type PictureSize = { width: number; height: number };

/** As the best cameras of telephones take them. Beyond it Chromium unfolds pictures while the page waits. */
const MAX_PIXELS = 2 ** 26;

/** As most cameras take them: several of these at once hold up nobody. */
export const LIGHT_PIXELS = 2 ** 24;

/** The browser draws one that moves anew with each frame, while everything else waits. */
const LIGHT_FRAME_PIXELS = 2 ** 21;

/** It has to be made smaller before it is drawn. */
export const isHeavy = ({ width, height }: PictureSize) => width * height > LIGHT_PIXELS;

/** Nobody may draw it, whatever kind it is said to be. One that doesn't tell its size may be of any. */
export function isTooLarge(bytes: Uint8Array): boolean {
  const kind = kindOf(bytes);
  if (!kind) return false;
  const { width, height } = readPictureSize(bytes) ?? {};
  return !width || !height || width * height > MAX_PIXELS;
}

/** Whether a page may draw it as it is. */
export function isLight(bytes: Uint8Array): boolean {
  if (isTooLarge(bytes)) return false;
  const { width, height } = readPictureSize(bytes) ?? { width: 0, height: 0 };
  return width * height <= (isMovingPicture(bytes) ? LIGHT_FRAME_PIXELS : LIGHT_PIXELS);
}

/** Nothing for what isn't one of the kinds that show in messages, or is damaged. */
export function readPictureSize(bytes: Uint8Array): PictureSize | undefined {
  try {
    return kindOf(bytes)?.(new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength));
  } catch (failure) {
    // It ends before it tells.
    if (!(failure instanceof RangeError)) throw failure;
  }
}

type Measure = (view: DataView) => PictureSize | undefined;

/** All that Chromium draws by its first bytes. */
function kindOf(bytes: Uint8Array): Measure | undefined {
  const begins = textAt(bytes, 0, 4);
  if (begins === '\x89PNG') return (view) => sizeAt(view, 16, 4);
  if (begins === 'GIF8') return gifSize;
  if (begins === 'RIFF') return webpSize;
  if (begins.startsWith('\xff\xd8')) return jpegSize;
  if (textAt(bytes, 4, 4) === 'ftyp') return avifSize;
  const isOther = begins.startsWith('BM') || ['\0\0\x01\0', '\0\0\x02\0'].includes(begins);
  return isOther ? () => undefined : undefined;
}

const textAt = (bytes: Uint8Array, start: number, length: number) =>
  String.fromCharCode(...bytes.subarray(start, start + length));

const sizeAt = (view: DataView, start: number, bytes: 2 | 4, littleEndian = false): PictureSize => {
  const read = (at: number) =>
    bytes === 2 ? view.getUint16(at, littleEndian) : view.getUint32(at, littleEndian);
  return { width: read(start), height: read(start + bytes) };
};

const largest = (one: PictureSize, other: PictureSize): PictureSize => ({
  width: Math.max(one.width, other.width),
  height: Math.max(one.height, other.height),
});

/** More than any honest picture takes until it has told its size, and done in a few milliseconds. */
const MOST_STEPS = 2 ** 20;

/** Called at each step: one that leads through millions of them would hold up whoever measures it. */
function countSteps() {
  let left = MOST_STEPS;
  return () => {
    if (--left < 0) throw new RangeError('This picture takes too long to tell its size');
  };
}

/** A first frame that is larger than the whole counts, too. */
function gifSize(view: DataView): PictureSize {
  const colours = (flags: number) => (flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0);
  const whole = sizeAt(view, 6, 2, true);
  const step = countSteps();
  let at = 13 + colours(view.getUint8(10));
  while (view.getUint8(at) === 0x21) {
    at += 2;
    while (view.getUint8(at)) {
      step();
      at += view.getUint8(at) + 1;
    }
    step();
    at++;
  }
  return view.getUint8(at) === 0x2c ? largest(whole, sizeAt(view, at + 5, 2, true)) : whole;
}

function webpSize(view: DataView): PictureSize | undefined {
  const kind = view.getUint8(15);
  if (kind === 'X'.charCodeAt(0)) {
    const read = (at: number) => 1 + (view.getUint16(at, true) | (view.getUint8(at + 2) << 16));
    return { width: read(24), height: read(27) };
  }
  if (kind === 'L'.charCodeAt(0)) {
    const bits = view.getUint32(21, true);
    return { width: 1 + (bits & 0x3fff), height: 1 + ((bits >>> 14) & 0x3fff) };
  }
  const { width, height } = sizeAt(view, 26, 2, true);
  return { width: width & 0x3fff, height: height & 0x3fff };
}

/** It may be put together of several pictures, each of which tells its own size. */
function avifSize(view: DataView): PictureSize | undefined {
  const step = countSteps();
  let found: PictureSize | undefined;
  for (let box = 0, end = 0; box + 16 <= view.byteLength; box = end) {
    step();
    const size = view.getUint32(box);
    // One that is too long for this field tells its length after its name.
    end = box + Math.max(8, size === 1 ? view.getUint32(box + 12) : size || view.byteLength);
    // The picture itself, which is nearly all of the file.
    if (view.getUint32(box + 4) === 0x6d646174) continue;
    for (let at = box; at < end && at + 16 <= view.byteLength; at++) {
      step();
      if (view.getUint32(at) !== 0x69737065) continue;
      const own = sizeAt(view, at + 8, 4);
      found = found ? largest(found, own) : own;
    }
  }
  return found;
}

function jpegSize(view: DataView): PictureSize {
  const step = countSteps();
  for (let at = 2; ; ) {
    step();
    while (view.getUint8(at) !== 0xff || view.getUint8(at + 1) === 0xff) {
      step();
      at++;
    }
    const mark = view.getUint8(at + 1);
    const isFrame = mark >= 0xc0 && mark <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(mark);
    if (isFrame) {
      const { width: height, height: width } = sizeAt(view, at + 5, 2);
      return { width, height };
    }
    // These have nothing in them, not even a length.
    const isBare = mark <= 0x01 || (mark >= 0xd0 && mark <= 0xd8);
    at += isBare ? 2 : 2 + view.getUint16(at + 2);
  }
}
