/*
 * Mounts the strip in a page and checks that each gesture reports an emoji once, and that a slide
 * let go outside the strip reports nothing.
 */
import { expect, test } from 'vitest';
import '#storybook/src/styles.css';
import { ReactionStrip } from '#storybook/src/components/app/emoji/reaction-strip.tsx';
import { drag, holdKey, press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';

test('a reaction is given once: pressed, slid to, or by a key that is held', async () => {
  const given: string[] = [];
  const { container } = mount(
    <ReactionStrip emoji={['👍', '🎉', '👀']} onReact={(emoji) => given.push(emoji)} />,
  );
  const button = (emoji: string) => find(container, `[aria-label="React with ${emoji}"]`);
  await press(button('👍'));
  await drag(button('👍'), button('👀'));
  button('🎉').focus();
  // Each hold adds a single 🎉, so Enter and Space together account for the last two entries.
  await (await holdKey('Enter', 4))();
  await (await holdKey('Space', 4))();
  expect(given).toEqual(['👍', '👀', '🎉', '🎉']);

  await drag(button('👍'), { x: 300, y: 300 });
  expect(given).toHaveLength(4);
});
