import type { ReactNode } from 'react';

/** What a person is asked before a bot presses something that can't be taken back. */
export function confirmOf(children: ReactNode | ((state: never) => ReactNode)) {
  const label = typeof children === 'string' ? children.trim() : '';
  return label ? `${label}. This can't be undone.` : "This can't be undone.";
}
