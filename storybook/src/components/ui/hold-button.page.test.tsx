/*
 * Drives the clock by hand to check that a short press does nothing and a full hold acts a single
 * time.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { HoldButton } from '#storybook/src/components/ui/hold-button.tsx';
import { hold, press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { holdTime } from '#weftkit/testing/time.ts';

test('only a button that was held long enough acts, and once', async () => {
  const { wait } = holdTime();
  const onHold = vi.fn();
  mount(
    <HoldButton variant="destructive" delay={150} onHold={onHold}>
      Hold to leave
    </HoldButton>,
  );
  const button = page.getByRole('button', { name: 'Hold to leave' });
  // Released at once, so waiting past the delay must not set it off.
  await press(button);
  wait(250);
  expect(onHold).not.toHaveBeenCalled();

  const held = await hold(button);
  // One millisecond short of the delay of 150; the next wait completes it.
  wait(149);
  expect(onHold).not.toHaveBeenCalled();
  wait(1);
  await held.release();
  expect(onHold).toHaveBeenCalledOnce();
});
