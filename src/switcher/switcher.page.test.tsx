import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { getPlace } from '#src/workspace/place.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { watchFading } from '#weftkit/testing/watch-fading.ts';

test('the switcher fades as it closes, begins anew, and leads to where the person writes', async () => {
  await openWorkspace({ channels: ['boats'] });
  const field = page.getByRole('combobox', { name: 'Where would you like to go?' });
  const fades = watchFading();
  await pressKeys('Control+k');
  await expect.element(field).toHaveFocus();
  await type('nowhere');
  await pressKeys('Control+k', 'Meta+k');
  await expect.element(field).toHaveValue('');
  await expect.element(field).toHaveFocus();
  await type('boats');
  await expect.element(page.getByRole('option', { name: /boats/ })).toBeVisible();
  await pressKeys('Enter');
  await expect.element(page.getByRole('textbox', { name: 'Message #boats' })).toHaveFocus();
  await expect.element(field).not.toBeInTheDocument();
  expect(fades()).toBe(true);
});

test('a voice channel is joined from anywhere, after a yes where a bot does it', async () => {
  await openWorkspace({ channels: ['boats'] });
  await pressKeys('Control+k');
  await type('!lou');
  const row = page.getByRole('option', { name: /Lounge/ });
  await expect.element(row).toHaveAttribute('data-agent-confirm', expect.stringContaining('hear'));
  await pressKeys('Enter');
  await expect.element(page.getByRole('list', { name: 'In Lounge' })).toHaveTextContent('ann');
  await expect.element(page.getByRole('textbox', { name: 'Message #general' })).toBeVisible();
});

test("the channel that keeps a server's loose cards is no place to go to", async () => {
  const { serverId } = await openWorkspace({ channels: ['cardboard'] });
  await rpc.projects.serverCards({ serverId });
  await expect
    .poll(() => getPlace().server?.channels.some(({ name }) => name === 'Cards'))
    .toBe(true);
  await pressKeys('Control+k');
  await type('#card');
  await expect.element(page.getByRole('option', { name: /cardboard/ })).toBeVisible();
  await expect.element(page.getByRole('option', { name: /Cards/ })).not.toBeInTheDocument();
});

test('a project that was put away is still found', async () => {
  await openWorkspace();
  await pressKeys('Control+k');
  await type('#warm');
  await expect.element(page.getByRole('option', { name: /Warm in winter/ })).toBeVisible();
  await pressKeys('Enter');
  const title = page.getByRole('heading', { name: 'Warm in winter', level: 1 });
  await expect.element(title).toBeVisible();
});

test('whoever says so there is not disturbed by calls', async () => {
  const { ann, bob } = await openWorkspace({ channels: ['boats'] });
  await bob.voice.ring({ dmId: await bob.dms.open({ userId: ann.id }) });
  const answer = page.getByRole('button', { name: 'Answer' });
  await expect.element(answer).toBeVisible();
  await pressKeys('Control+k');
  await type('dnd');
  await expect.element(page.getByRole('option', { name: 'Set status' })).toBeVisible();
  await pressKeys('Enter');
  await press(page.getByRole('option', { name: 'Do not disturb' }));
  await expect.poll(async () => (await rpc.users.current()).status).toBe('dnd');
  await expect.element(answer).not.toBeInTheDocument();
  expect(await rpc.voice.rings()).toHaveLength(1);
});

test('somebody whom one talks with already is found once', async () => {
  const { ann, bob } = await openWorkspace({ channels: ['boats'] });
  const channelId = await bob.dms.open({ userId: ann.id });
  await bob.messages.send({ channelId, text: 'Hello' });
  await expect.poll(() => getPlace().dms).toHaveLength(1);
  await pressKeys('Control+k');
  await type('bob');
  await expect.element(page.getByRole('option', { name: /bob/ })).toBeVisible();
  expect(page.getByRole('option', { name: /bob/ }).elements()).toHaveLength(1);
});
