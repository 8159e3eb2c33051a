import { type ReactNode, useCallback } from 'react';

const HEIGHT = '--composer-h';

/** Lies across the bottom of its pane, and tells the pane how much of it is covered. */
export function ComposerDock({ children }: { children?: ReactNode }) {
  const measure = useCallback((dock: HTMLDivElement) => {
    const pane = dock.parentElement;
    const tell = () => pane?.style.setProperty(HEIGHT, `${dock.offsetHeight}px`);
    tell();
    const sizes = new ResizeObserver(tell);
    sizes.observe(dock);
    return () => {
      sizes.disconnect();
      pane?.style.removeProperty(HEIGHT);
    };
  }, []);
  return (
    <div
      ref={measure}
      data-slot="composer-dock"
      className="absolute inset-x-0 bottom-0 z-2 bg-background px-margin pb-margin"
    >
      {children}
    </div>
  );
}
