import { styledElement } from '#storybook/src/lib/styled.tsx';

/** Stands where something will be once it has loaded. */
export const Skeleton = styledElement(
  'div',
  'skeleton',
  'animate-pulse rounded-sm bg-accent-strong motion-reduce:animate-none',
);
