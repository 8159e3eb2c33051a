/**
 * A table for screen readers, whose rows may come and go with the view: that of the page itself would
 * need all of them.
 */
import { styledElement } from '#storybook/src/lib/styled.tsx';

export const GridTable = styledElement('div', 'grid-table', 'min-w-0', { role: 'table' });

/** The first column takes what the others leave. */
export const GridRow = styledElement(
  'div',
  'grid-row',
  'grid grid-cols-[minmax(0,1fr)_repeat(var(--connections),auto)] items-center',
  { role: 'row' },
);

export const GridRowHead = styledElement('div', 'grid-row-head', 'min-w-0', { role: 'rowheader' });

export const GridHead = styledElement('div', 'grid-head', 'min-w-0', { role: 'columnheader' });

/** What is chosen has the accent, though the brand tints its row. */
const BOX =
  'flex w-33 items-center justify-end gap-1.5 px-3 @max-[30rem]/models:w-14 [--brand-ink:var(--primary-foreground)] [--brand:var(--primary)]';

export const GridCell = styledElement('div', 'grid-cell', BOX, { role: 'cell' });

export const GridBoxHead = styledElement('div', 'grid-head', BOX, { role: 'columnheader' });
