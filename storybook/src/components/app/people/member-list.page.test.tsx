/*
 * Checks how the member list changes over time: what it shows before the members are known, that
 * their coming sets nothing sliding, and that a leaving member fades before going. Both tests
 * mount the list in a box of fixed size, as it draws only the rows in view, and then update it
 * with other props.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import { MemberList, type MemberRow } from '#storybook/src/components/app/people/member-list.tsx';
import { mount } from '#weftkit/testing/mount.tsx';

/**
 * Waits five animation frames, so that layout has settled and a transition would have begun.
 */
async function frames() {
  for (let count = 0; count < 5; count++) await new Promise(requestAnimationFrame);
}

test('nothing is said about who is here before it is known, and nothing slides over them then', async () => {
  const list = (members?: readonly MemberRow[]) => (
    <div style={{ display: 'flex', height: 400, width: 240 }}>
      <MemberList members={members} onSetup={vi.fn()} />
    </div>
  );
  const { container, update } = mount(list());
  const slides = vi.fn();
  container.addEventListener('transitionrun', ({ propertyName }) => {
    if (propertyName === 'top') slides();
  });
  await frames();
  // The heading for screen readers is the only text, although `onSetup` would bring up the bots'
  // group.
  expect(container).toHaveTextContent(/^Members$/);

  update(list([{ name: 'ann', online: true }, { name: 'bob' }]));
  await expect.element(page.getByText('No bots here yet')).toBeVisible();
  await frames();
  expect(slides).not.toHaveBeenCalled();
});

test('who leaves fades out of reach, and is gone then', async () => {
  const members = ['ann', 'bob'].map((name) => ({ id: name, name, online: true }));
  const list = (count: number, place = 'boats') => (
    <div style={{ display: 'flex', height: 400, width: 240 }}>
      <MemberList members={members.slice(0, count)} place={place} />
    </div>
  );
  const { update } = mount(list(2));
  const bob = page.getByText('bob');
  await expect.element(bob).toBeVisible();
  // Holds the element itself, as the locator would look for it anew.
  const leaving = bob.element();

  update(list(1));
  // Asked without waiting: the row must be inert in the very render that drops bob.
  expect(leaving.closest('[inert]')).not.toBeNull();
  await expect.element(bob).not.toBeInTheDocument();
  await expect.element(page.getByText('Online — 1')).toBeVisible();

  // In another place nobody has left: who isn't there makes no room for a while.
  update(list(2));
  await expect.element(bob).toBeVisible();
  update(list(1, 'oars'));
  // Asked at once as well, since waiting would also let a fading row pass.
  expect(bob.query()).toBeNull();
});
