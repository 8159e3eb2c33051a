import { useCallback, useLayoutEffect, useReducer, useRef, useState } from 'react';
import { Virtualizer, type VirtualizerHandle } from 'virtua';
import { watchBusyRows } from '#storybook/src/components/app/message-list/busy-rows.ts';
import { keptRows } from '#storybook/src/components/app/message-list/kept-rows.ts';
import { keptOf, ListRow } from '#storybook/src/components/app/message-list/list-row.tsx';
import {
  type ListRows,
  type MessageListProps,
  PAD,
} from '#storybook/src/components/app/message-list/list-rows.ts';
import { LogFrame, useLog } from '#storybook/src/components/app/message-list/log-frame.tsx';
import { createReadRow } from '#storybook/src/components/app/message-list/read-row.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { joinScroller } from '#weftkit/core/foundation/lists/long-list/scroll-partners.ts';
import type { StickToBottom } from '#weftkit/core/foundation/lists/stick-to-bottom.ts';

const BUFFER_PX = 600;

/** The log for those who switched the findable one off: a published list chooses its rows. */
export function MessageList(props: MessageListProps) {
  const { rows, head, reset, keep, scrollRef, onPresent } = props;
  const list = useRef<VirtualizerHandle>(null);
  const scroller = useRef<HTMLElement>(null);
  const [kept] = useState(() => new Map<string, Map<string, unknown>>());
  // Which rows somebody is busy with: that list asks only when it is drawn.
  const [, look] = useReducer((looks: number) => looks + 1, 0);
  const [busy] = useState(() => watchBusyRows(look));
  const [read] = useState(createReadRow);
  const log = useLog(props, (index) => {
    const element = scroller.current;
    if (!element || !list.current) return;
    read.release();
    // The published list's own way would hold back whoever scrolls on right then.
    const rest = element.clientHeight - list.current.getItemSize(index);
    element.scrollTop = PAD + list.current.getItemOffset(index) - rest / 2;
    tellMove(element, log);
  });

  const partners = useRef<ReturnType<typeof joinScroller>>(undefined);
  const onResize = () => {
    if (!log.get().following) read.restore();
    // The log learns of its new height only in the next frame, and would take a move for the reader's.
    for (const partner of partners.current?.others() ?? []) {
      partner.moved(false);
      partner.laidOut?.(0);
    }
  };
  const shown = useRef({ rows, head, reset, last: '' });
  const before = shown.current;
  // Whoever follows the end goes there, wherever rows have come.
  const isOlder = before.head !== head && before.reset === reset && !log.get().following;
  const top = scroller.current?.scrollTop;
  if (before.rows !== rows) read.hold();
  // It takes all that is new for rows above: those below have to wait for the next drawing.
  const count = isOlder ? upTo(rows, before.last) : rows.count;
  useLayoutEffect(() => {
    shown.current = { rows, head, reset, last: rows.count ? rows.key(rows.count - 1) : '' };
    if (count !== rows.count) look();
    if (before.rows === rows) return;
    onResize();
    if (top !== scroller.current?.scrollTop) tellMove(scroller.current, log);
  });

  const connect = useCallback(
    (element: HTMLElement) => {
      scroller.current = element;
      partners.current = joinScroller(element, {
        holds: true,
        moved: () => tellMove(element, log),
      });
      return joinReleases([
        partners.current.leave,
        read.connect(element),
        log.connect(element),
        busy.connect(element),
      ]);
    },
    [log, read, busy],
  );
  return (
    <LogFrame log={log} connect={connect} scrollRef={scrollRef} onPresent={onPresent}>
      <Virtualizer
        ref={list}
        scrollRef={scroller}
        startMargin={PAD}
        bufferSize={BUFFER_PX}
        shift={isOlder}
        data={{ length: count }}
        keepMounted={keptRows(rows, busy.get(), keep)}
        onResize={onResize}
      >
        {(_: unknown, index: number) => {
          const key = rows.key(index);
          return (
            <div key={key} data-row={key} className="flow-root">
              <ListRow kept={keptOf(kept, key)} row={rows.draw(index)} />
            </div>
          );
        }}
      </Virtualizer>
    </LogFrame>
  );
}

/**
 * Tells of a move before the next frame shows it. The scroller's own event comes later: until then the
 * published list would draw, and measure, from the old place.
 */
function tellMove(scroller: HTMLElement | null, log: StickToBottom) {
  const { following } = log.get();
  queueMicrotask(() => {
    // Whoever has just left the end would be taken back there.
    if (log.get().following === following) scroller?.dispatchEvent(new Event('scroll'));
  });
}

/** How many rows there are up to this one, or all of them where it is gone. */
function upTo(rows: ListRows, key: string): number {
  let count = rows.count;
  while (count > 0 && rows.key(count - 1) !== key) count--;
  return count || rows.count;
}
