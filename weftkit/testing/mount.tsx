import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { onTestFinished } from 'vitest';
import { placeHtml } from '#weftkit/testing/place.ts';

/**
 * Renders into the page at once, effects included. It goes again with the test, or with `unmount`.
 */
export function mount(content: ReactNode) {
  const container = placeHtml('');
  const root = createRoot(container);
  const update = (next: ReactNode) => flushSync(() => root.render(next));
  let mounted = true;
  const unmount = () => {
    if (mounted) flushSync(() => root.unmount());
    mounted = false;
    container.remove();
  };
  onTestFinished(unmount);
  update(content);
  return { container, update, unmount };
}
