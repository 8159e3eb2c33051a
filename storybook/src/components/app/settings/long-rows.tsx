import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { Virtualizer } from 'virtua';

// Whoever holds Tab down is soon at the last row that is drawn.
const BUFFER_PX = 600;

type LongRowsProps = { readonly children: readonly ReactNode[] };

/** A list on a page that scrolls as a whole. Of many rows, only those near the view are drawn. */
export function LongRows({ children }: LongRowsProps) {
  const list = useRef<HTMLDivElement>(null);
  const scroller = useRef<HTMLElement>(null);
  /** How far down the page it begins, once that is known. */
  const [start, setStart] = useState<number>();

  useLayoutEffect(() => {
    if (!list.current) return;
    const around = scrollerOf(list.current);
    scroller.current = around;
    const { top } = list.current.getBoundingClientRect();
    setStart(top - around.getBoundingClientRect().top + around.scrollTop);
  }, []);

  return (
    <div ref={list} className="min-w-0">
      {start !== undefined && (
        <Virtualizer
          as="ul"
          item="li"
          startMargin={start}
          scrollRef={scroller}
          bufferSize={BUFFER_PX}
        >
          {children}
        </Virtualizer>
      )}
    </div>
  );
}

function scrollerOf(element: HTMLElement): HTMLElement {
  for (let at = element.parentElement; at; at = at.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(at).overflowY)) return at;
  }
  return document.documentElement;
}
