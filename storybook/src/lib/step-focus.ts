import type { KeyboardEvent } from 'react';

type Press = Pick<
  KeyboardEvent | globalThis.KeyboardEvent,
  'key' | 'metaKey' | 'ctrlKey' | 'altKey' | 'target' | 'preventDefault'
>;

/** J and K step through the elements that match `stops`. Tells whether the key was one of them. */
export function stepFocus(event: Press, container: ParentNode, stops: string): boolean {
  const step = { j: 1, k: -1 }[event.key.toLowerCase()];
  const { target } = event;
  if (!step || event.metaKey || event.ctrlKey || event.altKey) return false;
  if (!(target instanceof HTMLElement) || !target.matches(stops)) return false;
  const all = [...container.querySelectorAll<HTMLElement>(stops)];
  all[all.indexOf(target) + step]?.focus();
  event.preventDefault();
  return true;
}
