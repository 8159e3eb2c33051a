import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { Virtualizer, type VirtualizerHandle } from 'virtua';

// Whoever holds Tab down is soon at the last row that is drawn.
const BUFFER_PX = 600;

type LongRowsProps = {
  readonly children: readonly ReactNode[];
  /** The place of the row that it opens at. */
  readonly at?: number | undefined;
  /** For rows that say themselves what they are, as those of a table: they stand in no list. */
  readonly plain?: boolean;
  /** How high a row is, about: another long list below it then knows from the start that it is far. */
  readonly rowPx?: number | undefined;
};

/** A list on a page that scrolls as a whole. Of many rows, only those near the view are drawn. */
export function LongRows({ children, at = -1, plain = false, rowPx = 0 }: LongRowsProps) {
  const list = useRef<HTMLDivElement>(null);
  const rows = useRef<VirtualizerHandle>(null);
  const scroller = useRef<HTMLElement>(null);
  /** How far down the page it begins, once that is known. */
  const [start, setStart] = useState<number>();

  useLayoutEffect(() => {
    const { current } = list;
    if (!current) return;
    const around = scrollerOf(current);
    scroller.current = around;
    const place = () => {
      const { top } = current.getBoundingClientRect();
      setStart(Math.round(top - around.getBoundingClientRect().top + around.scrollTop));
    };
    place();
    // What stands above may have grown meanwhile.
    around.addEventListener('scroll', place, { passive: true });
    return () => around.removeEventListener('scroll', place);
  }, []);

  const isPlaced = start !== undefined;
  useEffect(() => {
    if (isPlaced && at >= 0) rows.current?.scrollToIndex(at, { align: 'center' });
  }, [isPlaced, at]);

  return (
    <div
      ref={list}
      className="min-w-0"
      style={isPlaced ? undefined : { height: rowPx * children.length }}
    >
      {isPlaced && (
        <Virtualizer
          ref={rows}
          as={plain ? 'div' : 'ul'}
          item={plain ? 'div' : 'li'}
          startMargin={start}
          scrollRef={scroller}
          bufferSize={BUFFER_PX}
          itemSize={rowPx || undefined}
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
