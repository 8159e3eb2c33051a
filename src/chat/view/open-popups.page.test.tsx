import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { hover, press, pressKeys } from '#weftkit/testing/gestures.ts';

const inToolbar = async (row: Element, name: string) => {
  await hover(row);
  await press(page.getByRole('toolbar').getByRole('button', { name, exact: true }));
};

test('a message stays where it is while something is picked at it and others write', async () => {
  const { bob, idOf, serverId } = await openWorkspace({ channels: ['general'] });
  const channelId = idOf('general');
  openPlace({ room: serverId, channelId }, { write: true });
  const text = Array.from({ length: 60 }, (_, n) => `Line ${n}`).join('\n');
  await rpc.messages.send({ channelId, text });
  const log = page.getByRole('log');
  const left = () => {
    const { scrollHeight, clientHeight, scrollTop } = log.element();
    return Math.round(scrollHeight - clientHeight - scrollTop);
  };
  const say = async (words: string) => {
    await bob.messages.send({ channelId, text: words });
    await expect.element(log).toHaveTextContent(words);
    await expect.poll(left).toBe(0);
    return [...log.element().querySelectorAll('[data-message]')].at(-1) as HTMLElement;
  };

  const ways = [
    { popup: 'dialog', open: (row: Element) => inToolbar(row, 'Add reaction') },
    { popup: 'menu', open: (row: Element) => inToolbar(row, 'More') },
    { popup: 'menu', open: (row: Element) => press(row, { button: 'right' }) },
    {
      popup: 'dialog',
      open: () => press(log.getByRole('button', { name: "bob's profile" }).last()),
    },
  ] as const;
  for (const [at, { popup, open }] of ways.entries()) {
    const row = await say(`Pick ${at}`);
    await open(row);
    await expect.element(page.getByRole(popup)).toBeVisible();
    const before = row.getBoundingClientRect().top;
    await bob.messages.send({ channelId, text: `Meanwhile ${at}\nand\nso\non` });
    await expect.element(log).toHaveTextContent(`Meanwhile ${at}`);
    await expect.poll(left).toBeGreaterThan(50);
    expect(Math.abs(row.getBoundingClientRect().top - before)).toBeLessThanOrEqual(1);
    await pressKeys('Escape');
    await expect.element(page.getByRole(popup)).not.toBeInTheDocument();
    await expect.poll(left).toBe(0);
  }
});
