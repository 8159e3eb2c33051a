/*
 * Draws the invite screen by itself and checks where it leads: a code without an invite shows a
 * sentence, a real one goes home or into its server. The workspace is opened first for its people
 * and calls, then unmounted so that the invite screen stands alone.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { JoinInvite } from '#src/join/link-screens.tsx';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

test('a dead invite says so', async () => {
  const { unmount } = await openWorkspace();
  unmount();
  mount(<JoinInvite code="nobody" />);
  await expect.element(page.getByText("This invite doesn't work")).toBeVisible();
});

test('an invite leads home, or into its server once the rules are accepted', async () => {
  const { bob, unmount } = await openWorkspace();
  const { serverId } = await bob.servers.create({ name: 'Rowing' });
  await bob.servers.setRules({ serverId, rules: 'Wear a vest' });
  const code = await bob.invites.create({ serverId });
  unmount();
  for (const [presses, then] of [
    [['Not now'], '#/'],
    [['Join server', 'Accept and join'], `#/channels/${serverId}`],
  ] as const) {
    // Each round starts at the invite's own address, so the poll below sees the hash change
    // through the presses and not through the round before.
    location.hash = `#/invite/${code}`;
    const { unmount: leave } = mount(<JoinInvite code={code} />);
    // It moves the buttons as it comes.
    await expect.element(page.getByText('Rowing', { exact: true })).toBeVisible();
    for (const name of presses) await press(page.getByRole('button', { name }));
    await expect.poll(() => location.hash).toBe(then);
    leave();
  }
});
