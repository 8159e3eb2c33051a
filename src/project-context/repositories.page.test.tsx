/*
 * Checks that the offer to link a repository follows the viewer's rights while the Context tab
 * stays open: missing for an ordinary member, there for an administrator, and gone during a
 * timeout.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { press } from '#weftkit/testing/gestures.ts';

test('whoever may decide about repositories sees so at once, but for a timeout', async () => {
  const { ann, bob } = await openWorkspace();
  const { serverId } = await bob.servers.create({ name: 'Rowing' });
  await rpc.invites.join({ code: await bob.invites.create({ serverId }) });
  const { groupId } = await bob.projects.create({ serverId, name: 'Boat', purpose: 'A boat' });
  openPlace({ room: serverId, channelId: groupId });
  await press(page.getByRole('tab', { name: 'Context' }));
  // Waiting for this sentence makes sure that the tab has been drawn without the right before the
  // role changes.
  await expect.element(page.getByText('A server owner or administrator can link')).toBeVisible();

  const link = page.getByRole('button', { name: 'Link repository' });
  await bob.members.setRole({ serverId, memberId: ann.id, role: 'admin', on: true });
  await expect.element(link).toBeVisible();
  const timeout = { serverId, memberId: ann.id };
  await bob.members.timeout({ ...timeout, minutes: 5 });
  // The admin role still stands here, so the missing button comes from the timeout alone.
  await expect.element(link).not.toBeInTheDocument();
  await bob.members.timeout({ ...timeout, minutes: 0 });
  await expect.element(link).toBeVisible();
});
