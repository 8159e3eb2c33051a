/*
 * Switches tabs in a laid-out page and records each height the container takes on the way, so that
 * even a short jump in layout is noticed.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#storybook/src/components/ui/tabs.tsx';
import { press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';

test('one panel takes the place of another, and never stands below it', async () => {
  const { container } = mount(
    <Tabs>
      <TabsList>
        {['Create', 'Join'].map((name) => (
          <TabsTrigger key={name} value={name}>
            {name}
          </TabsTrigger>
        ))}
      </TabsList>
      {['Create', 'Join'].map((name) => (
        <TabsContent key={name} value={name}>
          <Input aria-label={name} />
        </TabsContent>
      ))}
    </Tabs>,
  );
  // A set keeps equal heights once. Both panels hold the same kind of field, so a second entry
  // means that the container grew or shrank during the change.
  const heights = new Set([container.offsetHeight]);
  const watched = new ResizeObserver(() => heights.add(container.offsetHeight));
  watched.observe(container);
  // The field that is left fades to its resting looks, and its panel waits for that.
  find(container, 'input').focus();
  // Focus was in the first panel's field, so leaving it starts the fade that keeps that panel
  // around.
  await press(page.getByRole('tab', { name: 'Join' }));
  await expect.poll(() => container.querySelectorAll('[role=tabpanel]').length).toBe(1);
  // Stops only after the old panel has gone, so that the whole change was watched.
  watched.disconnect();
  expect([...heights]).toHaveLength(1);
});
