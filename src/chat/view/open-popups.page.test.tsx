/*
 * Checks in a real browser that a row keeps its place while a popup is open at it and new messages
 * come in. One tall message with a picture fills the log; then the test goes through the ways to
 * open a popup, from the picture's dialog to the profile card on hovering. In each round bob
 * writes, the popup opens, bob writes again, and the log may only follow to its end after Escape.
 * The rounds share one log, so each must leave it scrolled to the bottom.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { pressInToolbar } from '#src/chat/testing/press-in-toolbar.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { upload } from '#src/lib/upload.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { hover, press, pressKeys } from '#weftkit/testing/gestures.ts';

/** Where it stands once it has come to rest: a new row rises a little. */
async function restingTop(row: Element) {
  // Two readings 100 ms apart have to be equal. A row that never rests keeps this going until the
  // test times out.
  let top: number;
  do {
    top = row.getBoundingClientRect().top;
    await new Promise((resolve) => setTimeout(resolve, 100));
  } while (row.getBoundingClientRect().top !== top);
  return top;
}

test('a message stays where it is while something is picked at it and others write', async () => {
  const { bob, idOf, serverId } = await openWorkspace({ channels: ['general'] });
  const channelId = idOf('general');
  openPlace({ room: serverId, channelId }, { write: true });
  const text = Array.from({ length: 60 }, (_, n) => `Line ${n}`).join('\n');
  const canvas = new OffscreenCanvas(60, 40);
  // Called for its effect alone: a browser can refuse to encode a canvas that has no context.
  canvas.getContext('2d');
  const picture = new File([await canvas.convertToBlob()], 'boat.png', { type: 'image/png' });
  // Only the part before the first slash is the key. A split gives at least one part, so the
  // default merely satisfies the type.
  const [key = ''] = (await upload(picture)).split('/');
  await rpc.messages.send({ channelId, text, files: [{ key, name: 'boat.png' }] });
  // Behind a dialog it counts as hidden.
  const log = page.getByRole('log', { includeHidden: true });
  // How far the log is from its end. Positions can be fractions: 1000 - 600 - 399.6 leaves 0.4,
  // which rounds to 0.
  const left = () => {
    const { scrollHeight, clientHeight, scrollTop } = log.element();
    return Math.round(scrollHeight - clientHeight - scrollTop);
  };
  // Waits for the words, then for the log to reach its end, and only then takes the last row,
  // which is the new one.
  const say = async (words: string) => {
    await bob.messages.send({ channelId, text: words });
    await expect.element(log).toHaveTextContent(words);
    await expect.poll(left).toBe(0);
    const row = [...log.element().querySelectorAll('[data-message]')].at(-1) as HTMLElement;
    // A press would miss what still moves.
    await restingTop(row);
    return row;
  };

  // Locators look for their elements when they are used, so these can be made before a popup
  // exists.
  const [dialog, menu] = [page.getByRole('dialog'), page.getByRole('menu')];
  const ways = [
    { popup: dialog, open: () => press(log.getByRole('button', { name: 'Open boat.png' })) },
    { popup: dialog, open: (row: Element) => pressInToolbar(row, 'Add reaction') },
    { popup: menu, open: (row: Element) => pressInToolbar(row, 'More') },
    { popup: menu, open: (row: Element) => press(row, { button: 'right' }) },
    {
      popup: dialog,
      open: () => press(log.getByRole('button', { name: "bob's profile" }).last()),
    },
    {
      popup: page.getByLabelText('Profile card'),
      open: () => hover(log.getByRole('link', { name: '@bob' }).last()),
    },
  ];
  for (const [at, { popup, open }] of ways.entries()) {
    // The mention gives the round that hovers a link to bob in the newest row.
    const row = await say(`Pick ${at}, @bob`);
    await open(row);
    await expect.element(popup).toBeVisible();
    // Measured with the popup already open, so that only what bob's next message does is compared.
    const before = await restingTop(row);
    await bob.messages.send({ channelId, text: `Meanwhile ${at}\nand\nso\non` });
    await expect.element(log).toHaveTextContent(`Meanwhile ${at}`);
    // Shows that the four new lines were added below without the log following them. Without this,
    // a row that stays put would prove little.
    await expect.poll(left).toBeGreaterThan(50);
    expect(Math.abs(row.getBoundingClientRect().top - before)).toBeLessThanOrEqual(1);
    await pressKeys('Escape');
    // A closed popup may stay in the page unseen, so visibility counts and not presence.
    await expect.poll(() => popup.elements().some((each) => each.checkVisibility())).toBe(false);
    await expect.poll(left).toBe(0);
  }
});
