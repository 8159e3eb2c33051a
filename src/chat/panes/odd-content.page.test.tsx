/*
 * Sends markup, overlong words, wide tables and odd file names through a channel and checks after
 * each that the page still holds together. One shared check looks at picture addresses, page
 * faults and widths, and it runs on the empty channel first, so a later failure is due to the
 * content just added. A second test measures how wide the chip of a thread with a long name
 * becomes.
 */
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { upload } from '#src/lib/upload.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { faults } from '#weftkit/testing/faults.ts';

const root = document.documentElement;
// The theme is set on the document itself, which outlives each test.
afterEach(() => {
  root.style.colorScheme = '';
});

// The page around the tests has no title or language of its own.
const RULES = { 'document-title': { enabled: false }, 'html-has-lang': { enabled: false } };

/**
 * As an element this would make a picture whose address ends in '/x', which the check looks for.
 */
const MARKUP = '<img src=x onerror=alert(1)>';
/**
 * Besides markup, these are things that don't wrap by themselves: an address of over 800
 * characters, thirty columns, a code line of 400 and a word of 16,000.
 */
const TEXTS = [
  `${MARKUP} <b>bold</b> [here](javascript:alert(1)) ![picture](https://x.test/a.png)`,
  `https://x.test/${'a/'.repeat(400)}`,
  `|${'wide|'.repeat(30)}\n|${'-|'.repeat(30)}\n|${'cell|'.repeat(30)}`,
  `\`\`\`\n${'code'.repeat(100)}\n\`\`\``,
  'w'.repeat(16_000),
];

test.each([
  { width: 400, theme: 'light' },
  { width: 1400, theme: 'dark' },
])('whatever people write stays text and in its place, at $width px, $theme', async (look) => {
  const { width, theme } = look;
  root.style.colorScheme = theme;
  const { bob, serverId, idOf } = await openWorkspace({ width, channels: ['boats'] });
  const channelId = idOf('boats');
  openPlace({ room: serverId, channelId });
  const log = page.getByRole('log');
  async function check(what: string) {
    for (const { src } of document.images) expect(src, what).not.toMatch(/x\.test|\/x$/);
    expect(await faults(root, RULES), what).toEqual([]);
    // Anything that sticks out to the side would make the scroll width larger than the window.
    expect(root.scrollWidth, what).toBe(width);
    expect(log.element().scrollWidth, what).toBe(log.element().clientWidth);
  }

  await expect.element(log).toHaveTextContent('This is the start of the channel.');
  await check('the empty channel');
  // The author's name is markup too, so it is tested with each message that follows.
  await bob.users.setProfile({ display: MARKUP });
  for (const text of TEXTS) {
    const id = await bob.messages.send({ channelId, text });
    await expect.poll(() => log.element().querySelector(`[data-message="${id}"]`)).not.toBeNull();
    await check(text.slice(0, 40));
  }
  const name = `${MARKUP} ${'n'.repeat(80)}.txt`;
  // Only the part before the first slash of the upload's answer is the file's key.
  const [key = ''] = (await upload(new File(['oars'], name))).split('/');
  await rpc.messages.send({ channelId, text: '', files: [{ key, name }], key: 'k' });
  await expect.element(page.getByRole('button', { name: `Download ${name}` })).toBeVisible();
  await check('a file');
});

test('a thread with a long name takes no more of a wide window than others', async () => {
  const { serverId, idOf } = await openWorkspace({ width: 1400, channels: ['boats'] });
  const channelId = idOf('boats');
  openPlace({ room: serverId, channelId });
  const messageId = await rpc.messages.send({ channelId, text: 'Who rows?' });
  const threadId = await rpc.threads.create({ messageId });
  // Ninety-five characters, far more than the chip has room for.
  await rpc.threads.rename({ threadId, name: 'oars '.repeat(19) });

  const chip = page.getByRole('log').getByRole('button', { name: /oars oars/ });
  await expect.element(chip).toBeVisible();
  expect(chip.element().getBoundingClientRect().width).toBe(448);
});
