/*
 * Works the cropping dialog with gestures and judges it mainly by the file that it hands over.
 * Each test opens it through one helper, waits until the selection shows, and then turns, mirrors,
 * drags or zooms before the photo is used. The colours in the corners of the file tell which part
 * of the picture was kept and which way up it is.
 */
import { expect, test } from 'vitest';
import '#storybook/src/styles.css';
import { AvatarCropDialog } from '#storybook/src/components/app/avatar-crop-dialog.tsx';
import { cornersOf, createPhoto } from '#weftkit/core/foundation/image/testing/photo.ts';
import { drag, hold, press, pressKeys, turnWheel } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

/**
 * The tall block above the dialog lets the page scroll, without which the check that the wheel
 * leaves the page alone would prove nothing. Since push returns the new length, onCrop always
 * answers true here.
 */
async function open(src: string) {
  const files: File[] = [];
  let closed = false;
  mount(
    <>
      <div style={{ height: 5_000 }} />
      <AvatarCropDialog
        src={src}
        name="me"
        onCrop={async (file) => files.push(file) > 0}
        onClose={() => {
          closed = true;
        }}
      />
    </>,
  );
  function button(name: string) {
    const buttons = Array.from(document.querySelectorAll('button'));
    const named = buttons.find(({ textContent }) => textContent?.includes(name));
    if (!named) throw new Error(`No button "${name}"`);
    return named;
  }
  // Looks the element up at each call, as it may not be there yet when the dialog opens.
  const slider = () => document.querySelector<HTMLElement>('[data-slot=image-cropper-selection]');
  // Presses the button, waits for the one file and for the dialog to close, and checks that the
  // name "me" became "me.png". Only then are the corners read.
  const framed = async () => {
    await press(button('Use photo'));
    await expect.poll(() => files.length).toBe(1);
    await expect.poll(() => closed).toBe(true);
    const [file] = files;
    expect([file?.name, file?.type]).toEqual(['me.png', 'image/png']);
    return cornersOf(file ?? new Blob());
  };
  return { button, slider, framed };
}

// Read row by row, the colours of "TM" can be traced: red green, blue yellow becomes blue red,
// yellow green by a quarter turn to the right, and red blue, green yellow by the mirroring. "MT"
// ends differently, so the order of the steps is tested, too.
test.each([
  { name: 'as it is', photo: {}, turns: '', corners: 'red green blue yellow', size: 300 },
  { name: 'turned', photo: {}, turns: 'T', corners: 'blue red yellow green', size: 300 },
  {
    name: 'turned, then mirrored',
    photo: {},
    turns: 'TM',
    corners: 'red blue green yellow',
    size: 300,
  },
  {
    name: 'mirrored, then turned',
    photo: {},
    turns: 'MT',
    corners: 'yellow green blue red',
    size: 300,
  },
  {
    name: 'taken sideways',
    photo: { sideways: true },
    turns: '',
    corners: 'blue red yellow green',
    size: 300,
  },
  {
    name: 'with a transparent part',
    photo: { transparent: true },
    turns: 'T',
    corners: 'blue red nothing green',
    size: 300,
  },
  {
    name: 'of 50 megapixels',
    photo: { width: 8_192, height: 6_144 },
    turns: 'M',
    corners: 'green red yellow blue',
    size: 512,
  },
])('a photo $name is framed as it shows', async ({ photo, turns, corners, size }) => {
  const { button, slider, framed } = await open(await createPhoto(photo));
  // A selection that isn't there yet gives undefined, not false, so this waits for it to exist as
  // well as to show.
  await expect.poll(() => slider()?.hidden).toBe(false);
  // Most photos are right as they are.
  expect(document.activeElement).toBe(button('Use photo'));
  for (const turn of turns) await press(button(turn === 'T' ? 'Turn' : 'Mirror'));
  expect(await framed()).toEqual({ width: size, height: size, corners });
});

test('what is moved and zoomed in the frame is what the file shows', async () => {
  const { slider, framed } = await open(await createPhoto());
  await expect.poll(() => slider()?.ariaValueText).toBe('300 by 300 pixels, at 50, 0');
  const selection = slider() as HTMLElement;
  // Kept to show that the wheel zooms the picture without scrolling the page behind it.
  const before = scrollY;
  await turnWheel(selection, { y: -200 });
  await expect.poll(() => selection.ariaValueText).not.toContain('300 by');
  expect(scrollY).toBe(before);
  // Measured after the zoom, so that the drag starts inside the selection as it is now.
  const { x, y } = selection.getBoundingClientRect();
  // Far to the lower right, so that the upper left corner comes into the frame.
  await drag({ x: x + 20, y: y + 20 }, { x: x + 620, y: y + 620 });
  await expect.poll(() => selection.ariaValueText).toContain('at 0, 0');
  const held = await hold(selection);
  // The pointer is still down here, so Escape comes in the middle of a drag.
  await held.moveBy(-60, -60);
  await expect.poll(() => selection.ariaValueText).not.toContain('at 0, 0');
  await pressKeys('Escape');
  // Letting go after Escape must not bring the cancelled move back.
  await held.release();
  // It took the drag back, and left the dialog open.
  await expect.poll(() => selection.ariaValueText).toContain('at 0, 0');
  // The selection stands at the upper left corner, which is red. Zooming in three times from there
  // leaves nothing but red, hence four red corners.
  selection.focus();
  await pressKeys('+', '+', '+');
  expect((await framed()).corners).toBe('red red red red');
});

test('a broken picture says so', async () => {
  const { button } = await open('data:image/png;base64,AAAA');
  await expect
    .poll(() => document.querySelector('[role=alert] svg')?.parentElement?.textContent)
    .toContain("This picture can't be shown.");
  // Either way of being disabled will do, since a button that stays focusable carries
  // aria-disabled instead of the plain attribute.
  expect(button('Use photo').matches(':disabled, [aria-disabled=true]')).toBe(true);
});
