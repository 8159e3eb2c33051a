/*
 * Checks in a real browser that the indicator of the segmented control covers the chosen segment
 * exactly. It compares the two boxes at the start, after another choice, and after the text has
 * grown, for both reading directions and for a column.
 */
import { expect, test } from 'vitest';
import '#storybook/src/styles.css';
import {
  SegmentedControl,
  SegmentedControlItem,
} from '#storybook/src/components/ui/segmented-control.tsx';
import { press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';

/**
 * Rounded to whole pixels, so that fractions left by the layout don't fail the comparison.
 */
const boxOf = (element: Element) => {
  const { x, y, width, height } = element.getBoundingClientRect();
  return [x, y, width, height].map(Math.round);
};

test.each([
  { dir: 'ltr', orientation: 'horizontal' },
  { dir: 'rtl', orientation: 'horizontal' },
  { dir: 'ltr', orientation: 'vertical' },
] as const)('the slip lies under the chosen segment: $dir, $orientation', async (props) => {
  const { container } = mount(
    <div dir={props.dir}>
      <SegmentedControl defaultValue="system" orientation={props.orientation} aria-label="Theme">
        <SegmentedControlItem value="system">System</SegmentedControlItem>
        <SegmentedControlItem value="dark">Dark</SegmentedControlItem>
      </SegmentedControl>
    </div>,
  );
  const slip = find(container, '[data-slot=segmented-control-indicator]');
  const [system, dark] = container.querySelectorAll('[role=radio]');
  if (!system || !dark) throw new Error('Segments are missing');
  // Polled, because the slip glides to its place and is measured on its way there too.
  await expect.poll(() => boxOf(slip)).toEqual(boxOf(system));
  await press(dark);
  await expect.poll(() => boxOf(slip)).toEqual(boxOf(dark));
  // Changes the size of the segments without a new choice, so the slip has to follow the layout as
  // well.
  container.style.fontSize = '200%';
  container.style.letterSpacing = '2px';
  await expect.poll(() => boxOf(slip)).toEqual(boxOf(dark));
});
