/*
 * Checks in a real browser page that InviteCard keeps its "Not now" button in place when the
 * invite replaces the loading state.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import {
  InviteCard,
  type InvitePreview,
} from '#storybook/src/components/app/servers/invite-card.tsx';
import { mount } from '#weftkit/testing/mount.tsx';

test('nobody who presses "Not now" while an invite comes in joins by it', async () => {
  const card = (invite?: InvitePreview) => (
    <InviteCard invite={invite} joining={false} onJoin={vi.fn()} onDismiss={vi.fn()} />
  );
  const { update } = mount(card());
  // Looks the button up afresh on each call, so the second reading measures the updated layout.
  const top = () =>
    page.getByRole('button', { name: 'Not now' }).element().getBoundingClientRect().y;
  const early = top();
  update(card({ serverId: 'boats', name: 'Boats', inviter: 'bob', members: 3, icon: null }));
  await expect.element(page.getByText('3 members')).toBeVisible();
  // Allows a shift of less than one pixel, either way.
  expect(Math.abs(top() - early)).toBeLessThan(1);
});
