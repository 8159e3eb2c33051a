/*
 * Runs the whole client behind its router and checks where addresses lead. The first test walks
 * through the screens that replace the workspace while a voice call goes on, and the second feeds
 * in paths that no such screen takes. The "Inbox" button serves as the sign that the workspace is
 * there, and its absence as the sign that another screen has taken its place.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { Router } from 'wouter';
import { go, useAddress } from '#src/address.ts';
import { App } from '#src/app.tsx';
import { voice } from '#src/calls/controller/voice.ts';
import { giveVoices } from '#src/calls/testing/caller.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { closeSettings, openSettings } from '#src/settings-state.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { offer } from '#src/workspace/features.ts';
import { getPlace } from '#src/workspace/place.ts';
import { mount } from '#weftkit/testing/mount.tsx';

test('whoever is in the workspace gets to each screen that stands in its place, and back, and stays in their call', async () => {
  const devices = giveVoices();
  // Sets up the backend and the data; its own workspace is taken down below, so that `App` is the
  // one on the page.
  const { serverId, idOf, unmount } = await openWorkspace({ channels: ['water'] });
  await rpc.bots.command({ channelId: idOf('water'), text: '/bot count the boats' });
  // The command before it has made the bot, so the person's first bot is the one to share.
  const { code } = await rpc.bots.share({ key: (await rpc.bots.mine())[0]?.id ?? '' });
  const invite = await rpc.invites.create({ serverId });
  unmount();

  mount(
    <Router hook={useAddress}>
      <App />
    </Router>,
  );
  const inbox = page.getByRole('button', { name: 'Inbox' });
  await expect.element(inbox).toBeVisible();
  const channelId = getPlace().server?.channels.find(({ type }) => type === 'voice')?._id ?? '';
  // Joined before the walk, so that each change of screen can be checked against a call that is
  // on.
  await voice.join({ serverId, serverName: 'Rowing', channelId, channelName: 'Lounge' });
  for (const [path, words] of [
    ['/dev', 'Agent activity'],
    [`/bot/${code}`, 'shared a bot'],
    [`/invite/${invite}`, 'Rowing'],
    ['/servers', 'Find a server'],
  ] as const) {
    // From the second pass on, this waits for the workspace that opening the settings brought
    // back; without it, the next screen could replace the last one directly.
    await expect.element(inbox).toBeVisible();
    go(path);
    await expect.element(page.getByText(words).first()).toBeVisible();
    await expect.element(inbox).not.toBeInTheDocument();
    // `go` adds a "?" to these paths, which must not end up in the hash.
    expect(location.hash).toBe(`#${path}`);
    expect(voice.get().connected).toBe(true);
    // They open over the workspace.
    openSettings();
    await expect.element(page.getByRole('dialog', { name: 'Settings' })).toBeVisible();
    closeSettings();
  }

  openSettings();
  await expect.element(page.getByRole('dialog', { name: 'Settings' })).toBeVisible();
  // Asked for while the settings are still open: the screen has to come up from there as well.
  offer('findServer')?.();
  await expect.element(page.getByText('Find a server').first()).toBeVisible();
  voice.leave();
  await devices.restore();
});

test('a link that leads nowhere opens a server, not an empty window', async () => {
  await openWorkspace();
  // One part too many, no id, a part behind a whole path, and an unknown word. None of them passes
  // `replacesWorkspace`, so the workspace stays and picks a server itself.
  for (const path of ['/invite/a/b', '/join/', '/servers/all', '/nonsense']) {
    go(path);
    // Polled, since the address changes some time after `go` has returned.
    await expect.poll(() => location.hash).toMatch(/^#\/channels\//);
  }
});
