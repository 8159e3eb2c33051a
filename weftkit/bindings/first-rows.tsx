import { type ReactNode, useEffect, useState } from 'react';
import { sourceOf } from '#weftkit/core/foundation/kernel/modality.ts';
import { afterPaint } from '#weftkit/core/foundation/kernel/styles.ts';

/** No row is lower than a line of small text. */
const ROW_PX = 16;
// A window that nobody sees isn't painted.
const UNPAINTED_MS = 100;

/**
 * Of a long list, the first picture has what there is room for, and the rest follows at once: nobody
 * waits for rows that they don't see.
 */
export function FirstRows({ children }: { readonly children: readonly ReactNode[] }) {
  // A key may lead straight to the last one.
  const [isWhole, setWhole] = useState(
    () => children.length <= rowsInWindow() || sourceOf() === 'keyboard',
  );
  useEffect(() => {
    if (isWhole) return;
    const show = () => setWhole(true);
    const cancel = afterPaint(show);
    const late = setTimeout(show, UNPAINTED_MS);
    return () => {
      cancel();
      clearTimeout(late);
    };
  }, [isWhole]);
  return isWhole ? children : children.slice(0, rowsInWindow());
}

const rowsInWindow = () => Math.ceil(innerHeight / ROW_PX);
