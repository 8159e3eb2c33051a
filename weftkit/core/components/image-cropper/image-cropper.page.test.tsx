/*
 * Mounts the cropper in a real page with a generated photo, drives it by pointer, keys, touch and
 * wheel, and compares the crops it commits with exact numbers. The show helper does the mounting
 * and hands back two running records: the reasons of changes, and the reason and box of commits.
 * Loading the photo commits a first crop by itself, which is why many tests skip the first record
 * or empty the list before their own gesture. Boxes are written in image pixels, while gestures
 * are given in screen pixels.
 */
import { expect, test } from 'vitest';
import {
  ImageCropper,
  ImageCropperHandle,
  ImageCropperImage,
  ImageCropperSelection,
  ImageCropperViewport,
  ImageCropperZoom,
} from '#weftkit/bindings/image-cropper.tsx';
import type { GivenCrop } from '#weftkit/core/components/image-cropper/image-cropper-geometry.ts';
import type { Crop } from '#weftkit/core/foundation/image/crop.ts';
import { createPhoto } from '#weftkit/core/foundation/image/testing/photo.ts';
import { hold, pressKeys, turnWheel } from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';

/**
 * The width is that of the viewport on the screen; its height follows at three quarters, the ratio
 * of the photo, so that in box mode the picture fills it without a margin.
 */
type Given = { mode?: 'box' | 'frame'; disabled?: boolean; crop?: GivenCrop; width?: number };

/** A photo of 400 by 300 pixels, at its own size or a quarter of it. */
async function show({ mode = 'box', width = 400, ...given }: Given = {}) {
  const changed: string[] = [];
  const committed: string[] = [];
  // The order is left, top, width, height, so the crop after loading reads 40 30 320 240: 80% of
  // 400 by 300, centered.
  const textOf = ({ x, y, width: w, height: h }: Crop) => `${x} ${y} ${w} ${h}`;
  const { container, unmount } = mount(
    <ImageCropper
      {...given}
      src={await createPhoto()}
      mode={mode}
      aspectRatio={mode === 'frame' ? 1 : undefined}
      onCropChange={(_crop, { reason }) => changed.push(reason)}
      onCropCommit={(crop, { reason }) => committed.push(`${reason}: ${textOf(crop)}`)}
    >
      <ImageCropperViewport style={{ width, height: width * 0.75 }}>
        <ImageCropperImage alt="" />
        <ImageCropperSelection />
        <ImageCropperHandle position="se" style={{ width: 10, height: 10 }} />
        <ImageCropperHandle position="n" style={{ width: 10, height: 10 }} />
      </ImageCropperViewport>
      <ImageCropperZoom />
    </ImageCropper>,
  );
  const selection = find(container, '[data-slot=image-cropper-selection]');
  // The selection stays hidden until the photo has loaded. Without this wait a gesture would meet
  // a cropper that is still inert.
  await expect.poll(() => selection.hidden).toBe(false);
  return { container, selection, changed, committed, unmount };
}

// At 400 pixels wide the scale is 1, so the pointer's way is the crop's way: 40 - 30 = 10 and 30 +
// 20 = 50, then 320 - 100 = 220 and 240 - 60 = 180. After Escape nothing may be committed, not
// even by the release that follows.
test('the selection is moved and resized by the pointer, and Escape puts it back', async () => {
  const { container, selection, committed } = await show();
  expect(committed.splice(0)).toEqual(['image-load: 40 30 320 240']);
  const moved = await hold(selection);
  await moved.moveBy(-30, 20);
  await moved.release();
  const corner = find(container, '[data-position=se]');
  const resized = await hold(corner);
  await resized.moveBy(-100, -60);
  await resized.release();
  expect(committed.splice(0)).toEqual(['drag: 10 50 320 240', 'drag: 10 50 220 180']);

  window.focus();
  const canceled = await hold(corner);
  await canceled.moveBy(-50, -50);
  await pressKeys('Escape');
  await canceled.release();
  expect([committed, selection.ariaValueText]).toEqual([[], '220 by 180 pixels, at 10, 50']);
});

test.each([
  {
    name: 'moves by a pixel of the screen',
    keys: ['ArrowLeft', 'Shift+ArrowUp'],
    to: '36 0 320 240',
  },
  { name: 'zooms', keys: ['+'], to: '72 54 256 192' },
  { name: 'turns', keys: ['r'], to: '30 40 240 320' },
])('by keys it $name', async ({ keys, to }) => {
  const { selection, committed } = await show({ width: 100 });
  selection.focus();
  await pressKeys(...keys);
  expect(committed.at(-1)).toContain(to);
});

// ArrowLeft must leave no commit. ArrowUp moves the top edge from 30 to 29, and the height grows
// to 241 because the bottom stays at 270.
test('an edge follows only the keys along its way', async () => {
  const { container, committed } = await show();
  find(container, '[data-position=n]').focus();
  await pressKeys('ArrowLeft', 'ArrowUp');
  expect(committed.slice(1)).toEqual(['step-key: 40 29 320 241']);
});

// The fingers go from 100 to 200 pixels apart around the same middle, so the zoom doubles and 300
// becomes 150. The scale is then 2, and the remaining finger's 20 pixels move the crop by 10, from
// 125 to 115. The whole gesture commits once, when the last finger lifts.
test('a second finger turns a pan into a pinch around both, without a jump', async () => {
  const { container, selection, committed } = await show({ mode: 'frame' });
  const viewport = find(container, '[data-slot=image-cropper-viewport]');
  const { left, top } = viewport.getBoundingClientRect();
  const touch = (type: string, pointerId: number, x: number, y: number) =>
    viewport.dispatchEvent(
      new PointerEvent(type, {
        ...{ pointerId, pointerType: 'touch', clientX: left + x, clientY: top + y },
        ...{ bubbles: true, cancelable: true, isPrimary: pointerId === 11 },
      }),
    );
  touch('pointerdown', 11, 150, 150);
  touch('pointerdown', 12, 250, 150);
  expect(selection.ariaValueText).toBe('300 by 300 pixels, at 50, 0');
  touch('pointermove', 11, 100, 150);
  touch('pointermove', 12, 300, 150);
  expect(selection.ariaValueText).toBe('150 by 150 pixels, at 125, 75');
  touch('pointerup', 12, 300, 150);
  expect(selection.ariaValueText).toBe('150 by 150 pixels, at 125, 75');
  touch('pointermove', 11, 120, 150);
  touch('pointerup', 11, 120, 150);
  expect(committed.slice(1)).toEqual(['pinch: 115 75 150 150']);
});

// After the wheel the scale is 300 / 182, so 300 screen pixels are 182 image pixels. That would
// put x at 291, but it stops at 400 - 182 = 218. The wheel adds no commit of its own during the
// drag.
test('the wheel zooms while the picture is dragged, which goes on from there', async () => {
  const { selection, committed } = await show({ mode: 'frame' });
  const held = await hold(selection);
  await turnWheel(selection, { y: -50 });
  await expect.poll(() => selection.ariaValueText).toBe('182 by 182 pixels, at 109, 59');
  await held.moveBy(-300, 0);
  await held.release();
  expect(committed.slice(1)).toEqual(['drag: 218 59 182 182']);
});

test('the wheel zooms the picture, and the page stays where it is', async () => {
  const { selection, committed } = await show({ mode: 'frame' });
  document.body.style.padding = '2000px 0';
  selection.scrollIntoView({ block: 'center' });
  const before = scrollY;
  await turnWheel(selection, { y: -40 });
  await expect.poll(() => committed.at(-1)).toContain('wheel: ');
  // The first value shows that the page really was scrolled; at 0 an unchanged position would
  // prove little.
  expect([before > 1_000, scrollY]).toEqual([true, before]);
  document.body.style.padding = '';
});

// With a crop from the owner, loading reports nothing, and a key asks for a change that doesn't
// show until the owner passes a new crop. A disabled cropper still gets its first crop from
// loading.
test('an owner who holds the crop, or disables it, keeps it as it is', async () => {
  const crop = { x: 10, y: 10, width: 50, height: 50 };
  const held = await show({ crop });
  expect([held.changed, held.committed]).toEqual([[], []]);
  held.selection.focus();
  await pressKeys('ArrowLeft');
  expect([held.changed, held.selection.ariaValueNow]).toEqual([['step-key'], '10']);
  held.unmount();

  const { container, selection, changed } = await show({ disabled: true });
  const drag = await hold(selection);
  await drag.moveBy(40, 0);
  await drag.release();
  expect([changed, selection.tabIndex]).toEqual([['image-load'], -1]);
  expect(find(container, 'input').disabled).toBe(true);
});

// The count starts before mounting, and the pointer is let go after unmounting, when a pan that
// was still listening would show up.
test('leaves nothing behind, also when it goes in the middle of a pan', async () => {
  const left = countLeftovers();
  const { selection, unmount } = await show({ mode: 'frame' });
  const held = await hold(selection);
  await held.moveBy(20, 0);
  unmount();
  await held.release();
  await expect.poll(left).toEqual({ listeners: 0, observers: 0 });
});
