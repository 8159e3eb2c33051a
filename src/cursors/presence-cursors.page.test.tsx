/*
 * Checks that a cursor sent as fractions of a pane lands on the right pixel of a pane with its own
 * size and offset. A small feed stands in for the shared one and lets the test send a cursor by
 * hand.
 */
import '#storybook/src/styles.css';

import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { PresenceCursors } from '#src/cursors/presence-cursors.tsx';
import type { PresenceCursor } from '#src/cursors/share-cursors.ts';
import { mount } from '#weftkit/testing/mount.tsx';

test('the pointer of somebody else is drawn where they point, in a pane of another size', async () => {
  let tell: (cursor: PresenceCursor) => void = () => {};
  const feed = {
    subscribe(listener: typeof tell) {
      // Keeps the listener, so the cursor can be sent only after the component has subscribed.
      tell = listener;
      return () => {};
    },
  };
  mount(
    <div style={{ position: 'fixed', left: 100, top: 50, width: 400, height: 200 }}>
      <PresenceCursors feed={feed} delay={0} />
    </div>,
  );
  tell({ id: 'u1', name: 'Bob', x: 0.5, y: 0.25, at: performance.now(), bot: false });
  const pointer = await page.getByText('Bob').findElement();
  const place = () => {
    const { x, y } = pointer.closest('div')?.getBoundingClientRect() ?? { x: 0, y: 0 };
    return { x, y };
  };
  // Half of 400 plus 100 gives 300 across, and a quarter of 200 plus 50 gives 100 down.
  await expect.poll(place).toEqual({ x: 300, y: 100 });
});
