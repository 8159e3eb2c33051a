/*
 * Checks the computed rotation of the arrow in a real browser, for both text directions, folded
 * and open.
 */
import { expect, test } from 'vitest';
import '#storybook/src/styles.css';
import { FoldArrow } from '#storybook/src/components/ui/fold-arrow.tsx';
import { mount } from '#weftkit/testing/mount.tsx';

// The icon itself points down, so a quarter turn makes it point right in `ltr` and left in `rtl`.
test.each([
  { dir: 'ltr', open: false, turned: '-90deg' },
  { dir: 'ltr', open: true, turned: '0deg' },
  { dir: 'rtl', open: false, turned: '90deg' },
  { dir: 'rtl', open: true, turned: '0deg' },
])('in $dir text its arrow is turned by $turned (open: $open)', ({ dir, open, turned }) => {
  const { container } = mount(
    <button type="button" dir={dir} aria-expanded={open}>
      <FoldArrow />
    </button>,
  );
  const arrow = container.querySelector('svg') as SVGElement;
  expect(getComputedStyle(arrow).rotate).toBe(turned);
});
