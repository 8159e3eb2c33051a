/*
 * Checks in the browser where keyboard focus goes when the focused card of an open pins panel
 * disappears. Pins plays the owner: it holds the names and the open state, and drops a name once
 * it is unpinned, which redraws the list. The test empties that list card by card and asks after
 * each step where focus is.
 */
import { Pin } from 'lucide-react';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { ChannelPanelPopover } from '#storybook/src/components/app/panels/channel-panel-popover.tsx';
import { PinsPanel } from '#storybook/src/components/app/panels/pins-panel.tsx';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { focused } from '#weftkit/testing/questions.ts';
import '#storybook/src/styles.css';

const nothing = () => {};

function Pins() {
  const [names, setNames] = useState(['Ann', 'Bob', 'Cleo']);
  const [open, setOpen] = useState(false);
  return (
    <ChannelPanelPopover icon={Pin} label="Pins" open={open} onOpenChange={setOpen}>
      <PinsPanel
        pins={names.map((name) => ({ id: name, author: { name }, at: 0, text: `By ${name}` }))}
        canPin
        failed={false}
        retrying={false}
        offline={false}
        onRetry={nothing}
        onJump={nothing}
        // The backend tells of it a little later.
        onUnpin={(id) => void setTimeout(() => setNames((now) => now.filter((it) => it !== id)))}
      />
    </ChannelPanelPopover>
  );
}

test('whoever takes away card after card by keyboard stays in the panel', async () => {
  mount(<Pins />);
  await press(page.getByRole('button'));
  const unpin = (name: string) => page.getByRole('button', { name: `Unpin ${name}’s message` });
  const cardOf = (name: string) => unpin(name).element().closest('.group\\/card');
  (unpin('Bob').element() as HTMLElement).focus();

  await pressKeys('Enter');
  await expect.poll(() => cardOf('Cleo')?.contains(focused() ?? null)).toBe(true);
  // Focus came to the first stop of Cleo's card, the button that jumps, so one Tab is needed to
  // reach Unpin.
  await pressKeys('Tab', 'Enter');
  await expect.poll(() => cardOf('Ann')?.contains(focused() ?? null)).toBe(true);
  // No Tab this time: Cleo was last, so focus went back to the stop before, which is Ann's own
  // Unpin. With Ann gone no card is left, and the dialog itself takes the focus.
  await pressKeys('Enter');
  await expect.poll(() => focused()?.role).toBe('dialog');
});
