import type { MarkColor } from '#storybook/src/lib/marks.ts';

/** The classes of each colour: as an icon, and as the circle that it is picked by. */
export const TINTS: Record<MarkColor, { readonly text: string; readonly swatch: string }> = {
  gray: { text: 'text-mark-gray', swatch: 'bg-swatch-gray' },
  red: { text: 'text-mark-red', swatch: 'bg-swatch-red' },
  orange: { text: 'text-mark-orange', swatch: 'bg-swatch-orange' },
  amber: { text: 'text-mark-amber', swatch: 'bg-swatch-amber' },
  green: { text: 'text-mark-green', swatch: 'bg-swatch-green' },
  teal: { text: 'text-mark-teal', swatch: 'bg-swatch-teal' },
  blue: { text: 'text-mark-blue', swatch: 'bg-swatch-blue' },
  violet: { text: 'text-mark-violet', swatch: 'bg-swatch-violet' },
  pink: { text: 'text-mark-pink', swatch: 'bg-swatch-pink' },
};

/** The class that tints an icon. */
export function markTint(color: string | null | undefined): string | undefined {
  return color && isTint(color) ? TINTS[color].text : undefined;
}

const isTint = (color: string): color is MarkColor => Object.hasOwn(TINTS, color);
