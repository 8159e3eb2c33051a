import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import { MemberList } from '#storybook/src/components/app/people/member-list.tsx';
import { mount } from '#weftkit/testing/mount.tsx';

test('who leaves fades out of reach, and is gone then', async () => {
  const members = ['ann', 'bob'].map((name) => ({ id: name, name, online: true }));
  const list = (count: number) => (
    <div style={{ display: 'flex', height: 400, width: 240 }}>
      <MemberList members={members.slice(0, count)} />
    </div>
  );
  const { update } = mount(list(2));
  const bob = page.getByText('bob');
  await expect.element(bob).toBeVisible();
  const leaving = bob.element();

  update(list(1));
  expect(leaving.closest('[inert]')).not.toBeNull();
  await expect.element(bob).not.toBeInTheDocument();
  await expect.element(page.getByText('Online — 1')).toBeVisible();
});
