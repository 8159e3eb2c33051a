import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import { ApprovalCard } from '#storybook/src/components/app/bot-reply/approval-card.tsx';
import { pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

test('a decision goes out once, and can be made again where it did not get through', async () => {
  const decisions: boolean[] = [];
  let fail = () => {};
  const decide = (approve: boolean) => {
    decisions.push(approve);
    return new Promise<void>((_, reject) => {
      fail = () => reject(new Error('offline'));
    });
  };
  mount(<ApprovalCard bot="Pip" what="Empty the list" status="pending" onDecide={decide} />);
  const approve = page.getByRole('button', { name: 'Approve: Empty the list' });
  await pressKeys('Tab', 'Enter', 'Enter');
  await expect.element(approve).toBeDisabled();
  expect(decisions).toEqual([true]);

  fail();
  await expect.element(approve).toBeEnabled();
  await expect.element(approve).toHaveFocus();
});
