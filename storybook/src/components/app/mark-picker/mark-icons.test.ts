/*
 * Checks that `markIconOf` gives a known icon its own drawing and anything else the fallback.
 */
import { HashIcon } from 'lucide-react';
import { expect, test } from 'vitest';
import { markIconOf } from '#storybook/src/components/app/mark-picker/mark-icon-components.ts';

test('an icon that a newer client brought shows as the one of its kind', () => {
  expect(markIconOf({ icon: 'star' }, HashIcon)).not.toBe(HashIcon);
  // "constructor" is there because plain objects inherit that name, so a careless lookup would
  // find something.
  for (const icon of ['hologram', 'constructor', '', null]) {
    expect(markIconOf({ icon }, HashIcon), String(icon)).toBe(HashIcon);
  }
});
