import { expect, test } from 'vitest';
import { isTooLarge, readPictureSize } from '#common/picture-size.ts';

const SIZE = { width: 37, height: 21 };

async function draw(type: string, quality?: number) {
  const canvas = new OffscreenCanvas(SIZE.width, SIZE.height);
  canvas.getContext('2d')?.fillRect(0, 0, 20, 20);
  return new Uint8Array(await (await canvas.convertToBlob({ type, quality })).arrayBuffer());
}

const bytesOf = (text: string) => Uint8Array.from(text, (each) => each.charCodeAt(0));

test.each([
  { type: 'image/png' },
  { type: 'image/jpeg' },
  { type: 'image/webp', quality: 0.5 },
  { type: 'image/webp', quality: 1 },
])('a picture of the kind $type ($quality) tells its size', async ({ type, quality }) => {
  const bytes = await draw(type, quality);
  expect(readPictureSize(bytes)).toEqual(SIZE);
  expect(isTooLarge(bytes)).toBe(false);
  // Damaged, it may be of any.
  expect(isTooLarge(bytes.slice(0, 12))).toBe(true);
});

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
