import type { ReactNode } from 'react';

/** The words right among some children; an element has none. */
export function textOf(children: ReactNode): string {
  if (typeof children === 'string' || typeof children === 'number') return `${children}`;
  return Array.isArray(children) ? children.map(textOf).join('') : '';
}
