import { styledElement } from '#storybook/src/lib/styled.tsx';

export const Kbd = styledElement(
  'kbd',
  'kbd',
  'inline-grid h-5 min-w-5 place-items-center rounded-xs bg-card px-1.25 font-medium font-sans text-tiny text-muted-foreground shadow-keycap',
);

export const KbdGroup = styledElement(
  'kbd',
  'kbd-group',
  'inline-flex items-center gap-1 font-sans',
);
