/*
 * Checks in a browser that a press too many on an approval card has no effect, whether it falls on
 * the same question or on the next one. In the first test the decision hangs until the test
 * rejects it, which leaves time to look at the busy button. In the second, an answer puts up the
 * next question at once, in the same place.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import { ApprovalCard } from '#storybook/src/components/app/bot-reply/approval-card.tsx';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

test('a decision goes out once, and can be made again where it did not get through', async () => {
  const decisions: boolean[] = [];
  // Replaced at each decision by the function that rejects its promise.
  let fail = () => {};
  const decide = (approve: boolean) => {
    decisions.push(approve);
    return new Promise<void>((_, reject) => {
      fail = () => reject(new Error('offline'));
    });
  };
  mount(<ApprovalCard bot="Pip" what="Empty the list" status="pending" onDecide={decide} />);
  const approve = page.getByRole('button', { name: 'Approve: Empty the list' });
  await expect.poll(() => document.querySelector('[data-settling]')).toBeNull();
  // The second Enter comes while the first decision is still out, so decisions may hold one entry
  // only.
  await pressKeys('Tab', 'Enter', 'Enter');
  await expect.element(approve).toBeDisabled();
  expect(decisions).toEqual([true]);

  fail();
  await expect.element(approve).toBeEnabled();
  await expect.element(approve).toHaveFocus();
});

/** As a reply shows them: the next question comes where the last one was. */
function Questions({ onApprove }: { onApprove: (what: string) => void }) {
  // As the card's key, this mounts a new card for the next question, with no busy state left over.
  const [what, setWhat] = useState('Read the list');
  return (
    <ApprovalCard
      key={what}
      bot="Pip"
      what={what}
      status="pending"
      onDecide={async () => {
        onApprove(what);
        setWhat('Empty the list');
      }}
    />
  );
}

test('a press too many does not agree to the next question, which nobody has read yet', async () => {
  const approved: string[] = [];
  mount(<Questions onApprove={(what) => approved.push(what)} />);
  await press(page.getByRole('button', { name: 'Approve: Read the list' }), { times: 2 });
  await expect.element(page.getByText('Empty the list')).toBeVisible();
  expect(approved).toEqual(['Read the list']);
  await press(page.getByRole('button', { name: 'Approve: Empty the list' }));
  await expect.poll(() => approved).toEqual(['Read the list', 'Empty the list']);
});
