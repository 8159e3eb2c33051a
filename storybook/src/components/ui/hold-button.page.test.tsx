import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { HoldButton } from '#storybook/src/components/ui/hold-button.tsx';
import { hold, press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

test('only a button that was held long enough acts, and once', async () => {
  const onHold = vi.fn();
  mount(
    <HoldButton variant="destructive" delay={150} onHold={onHold}>
      Hold to leave
    </HoldButton>,
  );
  const button = page.getByRole('button', { name: 'Hold to leave' });
  await press(button);
  await new Promise((done) => setTimeout(done, 250));
  expect(onHold).not.toHaveBeenCalled();

  const held = await hold(button);
  await expect.poll(() => onHold).toHaveBeenCalled();
  await held.release();
  expect(onHold).toHaveBeenCalledOnce();
});
