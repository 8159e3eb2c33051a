import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';

/** Renders into the page and gives everything its place. */
export function mount(content: ReactNode) {
  const container = document.createElement('div');
  document.body.append(container);
  const root = createRoot(container);
  flushSync(() => root.render(content));
  container.getBoundingClientRect();
  const unmount = () => {
    flushSync(() => root.unmount());
    container.remove();
  };
  return { container, unmount };
}

/**
 * From the render call until everything has its place, in milliseconds. What that leaves to do is done
 * in between.
 */
export async function timeMount(content: ReactNode) {
  const begun = performance.now();
  const { unmount } = mount(content);
  const took = performance.now() - begun;
  unmount();
  await new Promise((done) => setTimeout(done));
  return took;
}
