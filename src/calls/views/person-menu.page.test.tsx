/*
 * Checks in a real browser that one person can set another's volume from the context menu, first
 * by dragging and then by keyboard. A second person is put into the voice channel through the
 * backend, without a window of their own. The steps build on each other: the reset after the drag
 * is what lets the keyboard part start from 100%.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { createRpc } from '#realtime/rpc.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { defaultPrefs, getPrefs, savePrefs } from '#src/voice-prefs.ts';
import { drag, press, pressKeys } from '#weftkit/testing/gestures.ts';

test('how loud somebody is changes by dragging and by key, and the channel stays where it is', async () => {
  const { backend, serverId } = await openWorkspace({ channels: ['boats'] });
  const detail = await rpc.servers.get({ serverId });
  const channelId = detail?.channels.find(({ type }) => type === 'voice')?._id ?? '';
  const cat = await backend.newPerson('cat');
  const theirs = createRpc({ baseUrl: cat.address });
  await theirs.invites.join({ code: await rpc.invites.create({ serverId }) });
  // Opens a session as the second person and reports it as joined, without tracks, which is enough
  // for them to appear in the roster.
  const sessions = `${cat.address}/api/voice/sfu/sessions?room=${channelId}`;
  const { session } = await (await fetch(sessions, { method: 'POST', body: '{}' })).json();
  await theirs.voice.joined({ channelId, peer: session, tracks: {} });

  // Stored as a factor where 1 is 100%, and undefined when nothing differs from the default.
  const volume = () => getPrefs().userVolumes[cat.id];
  const people = page.getByRole('list', { name: 'In Lounge' });
  const row = await people.getByRole('group', { name: 'cat' }).findElement();
  await press(row, { button: 'right' });
  const slider = await page.getByRole('slider', { name: "cat's volume" }).findElement();
  const track = slider.closest('[data-slot="slider-track"]')?.getBoundingClientRect();
  const lounge = await page.getByRole('button', { name: 'Lounge', exact: true }).findElement();
  const { top } = lounge.getBoundingClientRect();
  // Let go over another item, which nobody has chosen by that.
  await drag(slider, { x: track?.right ?? 0, y: (track?.top ?? 0) + 60 }, { steps: 10 });
  expect(lounge.getBoundingClientRect().top).toBeCloseTo(top, 0);
  // Letting go at the right end of the track gives about 200%, a factor of 2; the bound leaves
  // room for a few steps less.
  expect(volume()).toBeGreaterThan(1.8);
  await press(page.getByRole('menuitem', { name: 'Reset volume' }));
  expect(volume()).toBeUndefined();

  // Shift+F10 opens the menu of whatever has the focus, so the row needs it first.
  (row as HTMLElement).focus();
  await pressKeys('Shift+F10');
  await expect.element(page.getByRole('menuitem', { name: 'Volume', exact: true })).toHaveFocus();
  await pressKeys('Enter', 'ArrowLeft', 'ArrowLeft');
  // Enter moves the focus from the item to the slider, then two steps of 5 lead from 100 to 90,
  // saved as 0.9.
  await expect.poll(volume).toBe(0.9);
  await pressKeys('Escape');
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  // Puts the preferences back, so the saved volume doesn't leak into whatever runs next.
  savePrefs(defaultPrefs);
});
