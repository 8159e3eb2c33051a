/*
 * Draws a column whose inset ring takes up no space.
 */
import { styledElement } from '#storybook/src/lib/styled.tsx';

export const Card = styledElement(
  'div',
  'card',
  'flex min-w-0 flex-col gap-2 rounded-xl bg-card px-4 py-3.5 inset-ring inset-ring-border',
);
