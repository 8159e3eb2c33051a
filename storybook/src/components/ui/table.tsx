/*
 * Table elements with the app's looks. A wide table scrolls sideways within its own container
 * instead of widening what is around it.
 */
import type { ComponentProps } from 'react';
import { cn } from '#storybook/src/lib/cn.ts';
import { styledElement } from '#storybook/src/lib/styled.tsx';

/**
 * Props and class names reach the table itself; the container takes none.
 */
export const Table = ({ className, ...props }: ComponentProps<'table'>) => (
  <div data-slot="table-container" className="w-full overflow-x-auto">
    <table
      data-slot="table"
      {...props}
      className={cn('w-full caption-bottom text-note', className)}
    />
  </div>
);

export const TableHeader = styledElement('thead', 'table-header', 'border-b');

export const TableBody = styledElement('tbody', 'table-body', 'divide-y divide-border');

/**
 * A row looks selected by its `data-state`, which whoever renders it passes.
 */
export const TableRow = styledElement(
  'tr',
  'table-row',
  'transition-colors hover:bg-accent-faint data-[state=selected]:bg-accent-strong',
);

/**
 * A cell that holds a checkbox drops its end padding, here and in the body alike.
 */
export const TableHead = styledElement(
  'th',
  'table-head',
  'h-9 whitespace-nowrap px-2.5 text-start font-medium text-caption text-muted-foreground has-[[role=checkbox]]:pe-0',
);

export const TableCell = styledElement(
  'td',
  'table-cell',
  'px-2.5 py-2 align-middle has-[[role=checkbox]]:pe-0',
);
