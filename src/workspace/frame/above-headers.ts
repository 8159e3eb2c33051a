import type { Release } from '#common/releases.ts';

const HEIGHT = '--above-headers';

const boxes = new Set<HTMLElement>();

function tell() {
  const height = [...boxes].reduce((sum, box) => sum + box.offsetHeight, 0);
  document.documentElement.style.setProperty(HEIGHT, `${height}px`);
}

/** For what lies above the headers of the panes, as its `ref`: notices stand below those, and cover none. */
export function liesAboveHeaders(box: HTMLElement | null): Release | undefined {
  if (!box) return;
  boxes.add(box);
  const observer = new ResizeObserver(tell);
  observer.observe(box);
  tell();
  return () => {
    observer.disconnect();
    boxes.delete(box);
    tell();
  };
}
