import type { FocusEvent } from 'react';

/** Browsers leave what the keyboard reaches half out of sight beside a wide pane's edge. */
export function showFocused({ currentTarget }: FocusEvent<HTMLElement>) {
  if (!currentTarget.matches(':focus-visible')) return;
  currentTarget.scrollIntoView({ block: 'nearest', inline: 'nearest' });
}
