/*
 * Swipes a message row with an emulated mouse and an emulated finger, and checks how far it goes
 * and whether `onReply` hears of it. Touch emulation has to be on before mounting, as the row
 * takes its swipeable form only where `(any-pointer: coarse)` matches. The steps share one mounted
 * row and one array of answers, so each expectation builds on the steps before it.
 */
import { expect, onTestFinished, test } from 'vitest';
import { cdp } from 'vitest/browser';
import '#storybook/src/styles.css';
import {
  MessageSwipe,
  MessageSwipeRow,
} from '#storybook/src/components/app/message-list/message-swipe.tsx';
import { hold, press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';

const touchScreen = (enabled: boolean) =>
  cdp().send('Emulation.setTouchEmulationEnabled', { enabled });

test('a finger that swipes a message answers it, and a mouse leaves it alone', async () => {
  await touchScreen(true);
  onTestFinished(async () => void (await touchScreen(false)));
  const answered: string[] = [];
  const { container } = mount(
    <MessageSwipe onReply={(id) => answered.push(id)}>
      <MessageSwipeRow value="m1" className="w-100">
        <p style={{ height: 60 }}>Who rows?</p>
      </MessageSwipeRow>
    </MessageSwipe>,
  );
  const text = find(container, 'p');
  const { left, top } = text.getBoundingClientRect();
  /** Gives how far the message went along. */
  async function swipe(by: 'mouse' | 'touch', width: number) {
    const held = await hold({ x: left + 20, y: top + 30 }, { by });
    for (const part of [0.25, 0.5, 0.75, 1]) {
      await held.moveTo({ x: left + 20 + width * part, y: top + 30 });
    }
    // Measured while the pointer is still down: after the release the row moves to wherever it
    // settles.
    const went = Math.round(text.getBoundingClientRect().left - left);
    await held.release();
    return went;
  }

  expect(await swipe('mouse', 150)).toBe(0);
  expect(answered).toEqual([]);
  // `w-100` is 400px where a rem is 16px, and a full swipe begins at 0.3 of that, 120px: 150
  // answers on release, the 50 further down doesn't.
  expect(await swipe('touch', 150)).toBeGreaterThan(100);
  expect(answered).toEqual(['m1']);

  // A shorter way uncovers the button.
  await swipe('touch', 50);
  await press(find(container, '[aria-label=Reply]'));
  expect(answered).toEqual(['m1', 'm1']);
});
