/*
 * Drives the inbox in a real browser page, with a second person, bob, writing the messages. One
 * test follows mentions to their place in a long channel, past an open search, and checks
 * scrolling and focus. The other checks that unread signs from another server show, and go once
 * its room is marked read.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

test('a mention opens in the middle of its channel, or at its end, and the person can answer', async () => {
  const { bob, idOf } = await openWorkspace({ channels: ['boats', 'oars'] });
  const write = async (channel: string, words: string, count: number) => {
    // Sent one after the other, so the numbers give the order in the channel. The text serves as
    // the key too, so each has to be unique.
    for (let n = 0; n < count; n++) {
      const text = `${words} ${n}`;
      await bob.messages.send({ channelId: idOf(channel), text, key: text });
    }
  };
  // The mention in oars has 40 messages before it and 60 after, so it can't be seen from the
  // channel's end. The one in boats is the last message.
  await write('oars', 'oar', 40);
  await write('oars', 'Long ago @ann', 1);
  await write('oars', 'later', 60);
  await write('boats', 'boat', 40);
  await write('boats', 'Just now @ann', 1);

  const log = page.getByRole('main').getByRole('log');
  // True only for a row that lies wholly inside the log's visible box; being in the document isn't
  // enough.
  const inView = (words: string) => {
    const box = log.element().getBoundingClientRect();
    const rows = [...log.element().querySelectorAll('[data-message]')];
    const row = rows.find(({ textContent }) => textContent?.includes(words));
    const { top = 0, bottom = 0 } = row?.getBoundingClientRect() ?? {};
    return top > box.top && bottom < box.bottom;
  };
  const open = async (words: RegExp) => {
    await press(page.getByRole('button', { name: 'Inbox' }));
    await press(page.getByRole('dialog').getByRole('button', { name: words }));
  };
  await press(page.getByRole('navigation').getByRole('button', { name: 'boats' }));
  await expect.poll(() => inView('Just now')).toBe(true);

  // Opens a search first, to show that going to a mention closes it.
  await pressKeys('Control+f');
  await type('oar');
  await pressKeys('Enter');
  const results = page.getByRole('region', { name: 'Search results' });
  await expect.element(results).toBeVisible();
  await open(/Long ago/);
  await expect.element(results).not.toBeInTheDocument();
  // There is more above it than the jump has brought.
  await expect.poll(() => inView('Long ago') && inView('oar 28')).toBe(true);
  // The jump went from boats to oars, so the focus belongs in the new channel's message field.
  await expect.element(page.getByRole('textbox', { name: 'Message #oars' })).toHaveFocus();

  await open(/Just now/);
  await expect.poll(() => inView('Just now')).toBe(true);
  // Thirty frames leave time for a late scroll, which the second check would then notice.
  for (let frame = 0; frame < 30; frame++) await new Promise(requestAnimationFrame);
  expect(inView('Just now')).toBe(true);
});

test('what waits elsewhere shows wherever somebody is, until it is marked read', async () => {
  const { bob, serverId } = await openWorkspace({ channels: ['boats'] });
  // A channel of some server other than the open one, so the message can't be read just by being
  // there.
  const elsewhere = (await bob.servers.channels()).find(({ server_id }) => server_id !== serverId);
  await bob.messages.send({ channelId: elsewhere?._id ?? '', text: 'Come over, @ann' });
  const place = page.getByText('Unread messages', { exact: true });
  const inbox = page.getByText('You were mentioned');
  await expect.element(place).toBeInTheDocument();
  await expect.element(inbox).toBeInTheDocument();
  await press(page.getByRole('button', { name: 'Inbox' }));
  await press(page.getByRole('tab', { name: 'Unreads' }));
  await press(page.getByRole('button', { name: /^Mark .* read$/ }));
  await expect.element(place).not.toBeInTheDocument();
  await expect.element(inbox).not.toBeInTheDocument();
});
