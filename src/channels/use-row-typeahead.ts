/*
 * Handles keys pressed among the rows, looking them up afresh in the DOM at each key, so that the
 * order is the one shown now.
 */
import { type KeyboardEvent, useState } from 'react';
import {
  createTypeahead,
  isTypeaheadKey,
  labelOf,
} from '#weftkit/core/foundation/text/typeahead.ts';

const ROW = '[data-sidebar="menu-button"]';

/** A letter leads to the next row that begins with it. */
export function useRowTypeahead() {
  const [search] = useState(() => createTypeahead());
  return (event: KeyboardEvent<HTMLElement>) => {
    const { target, currentTarget, nativeEvent, key } = event;
    // A key pressed in another control inside the list is left alone.
    if (!(target instanceof HTMLElement) || !target.matches(ROW)) return;
    if (key === ' ' || !isTypeaheadKey(nativeEvent)) return;
    const rows = [...currentTarget.querySelectorAll<HTMLElement>(ROW)];
    const found = rows[search(key, rows.map(labelOf), rows.indexOf(target))];
    // Without a match the key keeps its usual effect.
    if (!found) return;
    event.preventDefault();
    found.focus();
  };
}
