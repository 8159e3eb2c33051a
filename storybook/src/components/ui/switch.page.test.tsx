/*
 * Measures in a laid-out page that the knob of a switch travels the full width of its track, in
 * both writing directions and both sizes.
 */
import { expect, test } from 'vitest';
import '#storybook/src/styles.css';
import { Switch } from '#storybook/src/components/ui/switch.tsx';
import { press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';

test.each([
  { dir: 'ltr', size: 'default' },
  { dir: 'ltr', size: 'sm' },
  { dir: 'rtl', size: 'default' },
  { dir: 'rtl', size: 'sm' },
] as const)('the knob of a switch goes from edge to edge: $dir, $size', async ({ dir, size }) => {
  const { container } = mount(
    <div dir={dir}>
      <Switch size={size} aria-label="Mute" />
    </div>,
  );
  const track = find(container, '[role=switch]');
  // The space before and after the knob in reading order: right to left, the two sides trade
  // places.
  const gaps = () => {
    const around = track.getBoundingClientRect();
    const knob = find(track, 'span').getBoundingClientRect();
    const sides = [knob.left - around.left, around.right - knob.right];
    return dir === 'ltr' ? sides : sides.toReversed();
  };
  const [edge = 0, way = 0] = gaps();
  expect(way).toBeGreaterThan(edge);
  await press(track);
  // Polled, because the knob slides to its new place over time.
  await expect.poll(gaps).toEqual([way, edge]);
});
