/*
 * Uploads four files that all call themselves PNG and shows them as attachments, one also as an
 * avatar, to see in a real browser what becomes of each.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { startPageBackend } from '#backend/local/testing/page-backend.ts';
import { backendUrl, connect } from '#src/lib/backend/link.ts';
import { showHeavyPictures } from '#src/lib/heavy-pictures.ts';
import { upload } from '#src/lib/upload.ts';
import { signedInBridge } from '#src/testing/signed-in-bridge.ts';
import { Files } from '#storybook/src/components/app/message/files.tsx';
import { Avatar, AvatarImage } from '#storybook/src/components/ui/avatar.tsx';
import { mount } from '#weftkit/testing/mount.tsx';

async function draw(width: number, height: number) {
  // Almost blank, so that it has many pixels but few bytes: 5,120 by 4,000 makes 20,480,000.
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')?.fillRect(0, 0, 1, 1);
  return canvas.convertToBlob();
}

/** What a picture of 22,000 pixels a side begins with. */
const HUGE = new Uint8Array(33);
HUGE.set([0x89, 0x50, 0x4e, 0x47, 13, 10, 26, 10, 0, 0, 0, 13, 0x49, 0x48, 0x44, 0x52]);
HUGE.set([0, 0, 0x55, 0xf0, 0, 0, 0x55, 0xf0], 16);

test('wherever a picture stands, a heavy one is drawn smaller, and what is none is a file', async () => {
  const backend = await startPageBackend();
  connect((await backend.newPerson('ann')).address, signedInBridge);
  // Has to listen before the pictures are mounted, or their first failure would pass unnoticed.
  // The release it returns runs when the test ends.
  onTestFinished(showHeavyPictures());

  const store = async (name: string, content: BlobPart) => {
    const file = new File([content], name, { type: 'image/png' });
    const url = backendUrl(`/api/uploads/${await upload(file)}`);
    return { name, url, type: file.type, size: file.size };
  };
  const heavy = await store('heavy.png', await draw(5_120, 4_000));
  const files = [
    heavy,
    await store('light.png', await draw(300, 200)),
    await store('letter.png', 'A letter'),
    await store('huge.png', HUGE),
  ];
  mount(
    <>
      <Files files={files} />
      <Avatar>
        <AvatarImage src={heavy.url} alt="A face" />
      </Avatar>
    </>,
  );

  // Undefined until the picture is in the page, which is why the width is polled. The heavy one
  // goes from 5,120 to 2,560; the light one keeps its 300.
  const widthOf = (name: string) => () =>
    document.querySelector<HTMLImageElement>(`img[alt="${name}"]`)?.naturalWidth;
  await expect.poll(widthOf('heavy.png')).toBe(2_560);
  await expect.poll(widthOf('A face')).toBe(2_560);
  await expect.poll(widthOf('light.png')).toBe(300);
  // Neither can be drawn: one is text, the other stops after 33 bytes.
  for (const name of ['letter.png', 'huge.png']) {
    await expect.element(page.getByRole('button', { name: `Download ${name}` })).toBeVisible();
  }
});
