/** A row that shows something with what can be done to it. */
import { styledElement } from '#storybook/src/lib/styled.tsx';

export const Item = styledElement(
  'div',
  'item',
  'flex min-w-0 flex-wrap items-center gap-3 rounded-lg px-3.5 py-2.75 text-body',
);

export const ItemContent = styledElement(
  'div',
  'item-content',
  'flex min-w-0 flex-1 flex-col gap-0.25',
);

export const ItemTitle = styledElement('div', 'item-title', 'wrap-anywhere font-medium');

export const ItemActions = styledElement(
  'div',
  'item-actions',
  'flex max-w-full shrink-0 items-center gap-2',
);
