/*
 * Picks a menu item whose `onSelect` returns a promise that the test settles itself, so the
 * pending state lasts until it has been seen. The stylesheet is imported because the check reads a
 * computed animation.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import { press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

test('an item that takes its time shows that it is at work', async () => {
  const { promise, resolve } = Promise.withResolvers<void>();
  mount(
    <DropdownMenu defaultOpen>
      <DropdownMenuContent>
        <DropdownMenuItem onSelect={() => promise}>Create thread</DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>,
  );
  const item = page.getByRole('menuitem', { name: 'Create thread' });
  // The spinner is a pseudo-element, which no query can find.
  const turns = () => getComputedStyle(item.element(), '::after').animationName;
  expect(turns()).toBe('none');
  await press(item);
  await expect.poll(turns).toBe('spin');
  resolve();
  await expect.element(item).not.toBeInTheDocument();
});
