import { type CSSProperties, type ReactNode, useCallback } from 'react';

const HEIGHT = '--composer-h';

let lastHeight = 0;

/**
 * What a pane begins with: most composers are as high as the one before, and all that such a pane holds
 * is styled and laid out only once.
 */
export const composerSpace = (): CSSProperties & { [HEIGHT]: string } => ({
  [HEIGHT]: `${lastHeight}px`,
});

type ComposerDockProps = {
  /** What is written there is no bot's to read. */
  readonly isPrivate?: boolean | undefined;
  readonly children?: ReactNode;
};

/** Lies across the bottom of its pane, and tells the pane how much of it is covered. */
export function ComposerDock({ isPrivate, children }: ComposerDockProps) {
  const measure = useCallback((dock: HTMLDivElement) => {
    const pane = dock.parentElement;
    const tell = () => {
      lastHeight = dock.offsetHeight;
      pane?.style.setProperty(HEIGHT, `${lastHeight}px`);
    };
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
      data-agent-secret={isPrivate ? '' : undefined}
      className="absolute inset-x-0 bottom-0 z-2 bg-ground px-margin pb-margin"
    >
      {children}
    </div>
  );
}
