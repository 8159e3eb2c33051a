import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { JoinInvite, JoinPublic } from '#src/join/link-screens.tsx';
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
    location.hash = `#/invite/${code}`;
    const { unmount: leave } = mount(<JoinInvite code={code} />);
    // It moves the buttons as it comes.
    await expect.element(page.getByText('Rowing', { exact: true })).toBeVisible();
    for (const name of presses) await press(page.getByRole('button', { name }));
    await expect.poll(() => location.hash).toBe(then);
    leave();
  }
});

test("a public server's buttons stay in their place while it fails to load and comes in", async () => {
  const { backend, bob, unmount } = await openWorkspace();
  const { serverId } = await bob.servers.create({ name: 'Rowing' });
  await bob.servers.setVisibility({ serverId, visibility: 'public' });
  await bob.servers.setDescription({ serverId, description: 'Early mornings. '.repeat(18) });
  await bob.servers.setRules({ serverId, rules: 'Wear a vest\n'.repeat(30) });
  unmount();
  const top = () =>
    page.getByRole('button', { name: 'Not now' }).element().getBoundingClientRect().top;

  await backend.misbehave({ to: 'servers.about', how: { status: 503, code: 'BUSY' } });
  const { container } = mount(<JoinPublic serverId={serverId} />);
  container.style.cssText = 'position: fixed; inset: 0';
  const before = top();
  await expect.element(page.getByText("Couldn't load this server")).toBeVisible();
  expect(top()).toBe(before);
  await backend.behave();
  await expect.element(page.getByRole('heading', { name: 'Rules' })).toBeVisible();
  expect(top()).toBe(before);
});
