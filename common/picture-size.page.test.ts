/*
 * Checks in a browser how picture sizes are read and which pictures may be drawn. Some pictures
 * come from a real canvas; the others are written byte by byte as strings, which reach shapes that
 * no canvas makes. These go through bytesOf into isTooLarge or isLight.
 */
import { expect, test } from 'vitest';
import { isLight, isTooLarge, readPictureSize } from '#common/picture-size.ts';

/**
 * The sides differ so that a swap shows: a JPEG keeps its height before its width.
 */
const SIZE = { width: 37, height: 21 };

async function draw(type: string, quality?: number) {
  const canvas = new OffscreenCanvas(SIZE.width, SIZE.height);
  canvas.getContext('2d')?.fillRect(0, 0, 20, 20);
  return new Uint8Array(await (await canvas.convertToBlob({ type, quality })).arrayBuffer());
}

/**
 * One byte for each character: a text encoder would make two of '\x89'.
 */
const bytesOf = (text: string) => Uint8Array.from(text, (each) => each.charCodeAt(0));

test.each([
  { type: 'image/png' },
  { type: 'image/jpeg' },
  { type: 'image/webp', quality: 0.5 },
  { type: 'image/webp', quality: 1 },
])('a picture of the kind $type ($quality) tells its size', async ({ type, quality }) => {
  // Twelve bytes still tell the kind, but reading the size runs past their end, so it stays
  // unknown and counts as too large.
  const bytes = await draw(type, quality);
  expect(readPictureSize(bytes)).toEqual(SIZE);
  expect(isTooLarge(bytes)).toBe(false);
  // Damaged, it may be of any.
  expect(isTooLarge(bytes.slice(0, 12))).toBe(true);
});

// 0x55f0 is 22,000, and 22,000 squared is 484,000,000 pixels, far beyond 2 ** 26. The BMP is
// refused because its kind is known but never measured.
test.each([
  [
    'a GIF whose first frame is larger than the whole',
    'GIF89a\x01\0\x01\0\0\0\0!\xf9\x02ab\0,\0\0\0\0\xf0\x55\xf0\x55\0',
  ],
  [
    'one put together of others',
    `\0\0\0\x10ftypavif\0\0\0\0\0\0\0\x14ispe\0\0\0\0\0\0\x55\xf0\0\0\x55\xf0`,
  ],
  ['a kind that nobody sends', 'BM\0\0\0\0\0\0\0\0'],
  [
    'a JPEG with bare marks before its frame',
    '\xff\xd8\xff\x01\xff\xc0\0\x0b\x08\x55\xf0\x55\xf0\x01',
  ],
])('%s is found to be too large', (_, text) => {
  expect(isTooLarge(bytesOf(text))).toBe(true);
});

test('what is no picture is none that is too large', () => {
  expect(isTooLarge(bytesOf('A letter'))).toBe(false);
  expect(isTooLarge(new Uint8Array())).toBe(false);
});

/**
 * 0x07d0 is 2,000, in four bytes with the highest first. The dots in PNG fill the place of a
 * checksum, which nobody reads here.
 */
const SIDE = '\0\0\x07\xd0';
const PNG = `\x89PNG\r\n\x1a\n\0\0\0\x0dIHDR${SIDE}${SIDE}\x08\x06\0\0\0....`;

const SMALL = '\0\x10\0\x10';

// 1,100,000 pieces exceed the 2 ** 20 steps after which measuring gives up. A PNG tells its size
// at once; there the count of chunks runs out instead, it passes for moving, and its 4,000,000
// pixels exceed 2 ** 21.
test.each([
  ['JPEG', '\xff\xd8', '\0', `\xff\xc0\0\x0b\x08${SMALL}`],
  ['JPEG of many marks', '\xff\xd8', '\xff\x01', `\xff\xc0\0\x0b\x08${SMALL}`],
  ['GIF', 'GIF89a\x10\0\x10\0\0\0\0!\xf9', '\x01a', '\0,\0\0\0\0\x10\0\x10\0'],
  [
    'AVIF',
    '\0\0\0\x10ftypavif\0\0\0\0',
    '\0\0\0\x08free',
    `\0\0\0\x14ispe\0\0\0\0\0\0${SMALL}\0\0`,
  ],
  ['PNG', PNG, '\0\0\0\0tEXt....', '\0\0\0\0IDAT....'],
])(
  'a %s that takes millions of steps to its point is read no further',
  (_, begins, piece, ends) => {
    const bytesWith = (pieces: number) => bytesOf(begins + piece.repeat(pieces) + ends);
    expect(isLight(bytesWith(10))).toBe(true);
    expect(isLight(bytesWith(1_100_000))).toBe(false);
  },
);

/**
 * This form keeps each side less one: 0x07cf is 1,999, so 2,000. Bit 2 of the flags says that it
 * moves.
 */
const webp = (flags: string) => `RIFF....WEBPVP8X\x0a\0\0\0${flags}\0\0\0\xcf\x07\0\xcf\x07\0`;
const avif = (brand: string) =>
  `\0\0\0\x10ftyp${brand}\0\0\0\0\0\0\0\x14ispe\0\0\0\0${SIDE}${SIDE}`;

// 2,000 a side make 4,000,000 pixels, between the limits of 2 ** 21 for moving pictures and 2 **
// 24 for still ones. The tEXt chunk before acTL holds one byte, so the search has to add its
// length to find the next chunk.
test.each([
  ['PNG', `${PNG}\0\0\0\0IDAT....`, `${PNG}\0\0\0\x01tEXt.....\0\0\0\x08acTL`],
  ['WebP', webp('\x10'), webp('\x12')],
  ['AVIF', avif('avif'), avif('avis')],
  // Any may move: the first one is just small.
  ['GIF', 'GIF89a\x90\x01\x90\x01\0\0\0,\0\0\0\0\x90\x01\x90\x01', 'GIF89a\xd0\x07\xd0\x07\0\0\0,'],
])(
  'a %s of 2,000 pixels a side may be drawn as it is only if it stands still',
  (_, still, moving) => {
    expect([still, moving].map((text) => isLight(bytesOf(text)))).toEqual([true, false]);
  },
);
