/*
 * Styles single keys and rows of keys as `kbd` elements; a key is at least as wide as high.
 */
import { styledElement } from '#storybook/src/lib/styled.tsx';

export const Kbd = styledElement(
  'kbd',
  'kbd',
  'inline-grid h-5 min-w-5 max-w-full place-items-center rounded-xs bg-card px-1.25 font-medium font-sans text-tiny text-muted-foreground shadow-keycap',
);

export const KbdGroup = styledElement(
  'kbd',
  'kbd-group',
  'inline-flex flex-wrap items-center gap-1 font-sans',
);
