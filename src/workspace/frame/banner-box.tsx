/*
 * Keeps the height of the box around its children in a CSS variable on the root element, from
 * mounting until unmounting, when the observer stops and the variable is removed.
 */
import { type ReactNode, useEffect, useRef } from 'react';

/** Notices stand below them. */
export function BannerBox({ children }: { children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (box.current) return tellHeight(box.current);
  }, []);
  return (
    <div ref={box} className="shrink-0 *:not-empty:pb-1">
      {children}
    </div>
  );
}

const BANNER_HEIGHT = '--banner-h';

function tellHeight(box: HTMLElement) {
  const { style } = document.documentElement;
  const tell = () => style.setProperty(BANNER_HEIGHT, `${box.offsetHeight}px`);
  // Sets the height at once, as the observer reports only later.
  tell();
  const observer = new ResizeObserver(tell);
  observer.observe(box);
  return () => {
    observer.disconnect();
    style.removeProperty(BANNER_HEIGHT);
  };
}
