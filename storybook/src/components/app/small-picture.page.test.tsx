/*
 * Checks in a real browser, with real image data, that a heavy picture is drawn from a smaller
 * copy, a light one from its own address, and that undecodable data is reported.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { SmallPicture } from '#storybook/src/components/app/small-picture.tsx';
import { mount } from '#weftkit/testing/mount.tsx';

/**
 * The width doubles as the alt text by which the image is found, so pictures on the page at once
 * need different widths. Given `content`, the blob holds that text while the props still claim a
 * picture's size.
 */
async function show(width: number, height: number, content?: string) {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')?.fillRect(0, 0, 1, 1);
  const picture = content === undefined ? await canvas.convertToBlob() : new Blob([content]);
  const src = URL.createObjectURL(picture);
  const onError = vi.fn();
  const props = { width, height, onError, alt: `${width}`, style: { width: 200, height: 'auto' } };
  mount(<SmallPicture {...props} src={src} shown={200} />);
  const drawn = (await page
    .getByRole('img', { name: `${width}`, exact: true })
    .findElement()) as HTMLImageElement;
  return { src, drawn, onError };
}

test('a heavy picture is drawn as small as it shows, any other one as it is', async () => {
  // At a `devicePixelRatio` of 2, the 5,000 pixels come down to 400. Fetching and shrinking take
  // time, hence the polling.
  const heavy = await show(5_000, 4_000);
  await expect.poll(() => heavy.drawn.naturalWidth).toBe(200 * devicePixelRatio);
  const light = await show(300, 200);
  await expect.poll(() => light.drawn.naturalWidth).toBe(300);
  expect(light.drawn.src).toBe(light.src);
});

// The claimed size counts as heavy, so the failure comes from the shrinking step, before there is
// an address to draw.
test('what only says that it is a picture is told of', async () => {
  const { onError } = await show(5_001, 4_000, 'A letter');
  await expect.poll(() => onError.mock.calls.length).toBe(1);
});
