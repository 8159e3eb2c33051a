/*
 * Draws a conversation's log by putting only the rows that a virtualizer picks into a box as high
 * as the whole list. Each drawing writes the newest rows into one lasting `list` object, from
 * which the virtualizer's callbacks read when they are called. What it picks comes back as `items`
 * through its subscription, and each mounted row is measured by its ref. The scroller itself
 * belongs to `LogFrame`, which hands it to `connect`.
 */
import { useCallback, useLayoutEffect, useState, useSyncExternalStore } from 'react';
import { watchBusyRows } from '#storybook/src/components/app/message-list/busy-rows.ts';
import { keptRows } from '#storybook/src/components/app/message-list/kept-rows.ts';
import { keptOf, ListRow } from '#storybook/src/components/app/message-list/list-row.tsx';
import {
  type ListRows,
  type MessageListProps,
  PAD,
} from '#storybook/src/components/app/message-list/list-rows.ts';
import { LogFrame, useLog } from '#storybook/src/components/app/message-list/log-frame.tsx';
import { sameUpTo } from '#storybook/src/lib/same-up-to.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { createVirtualizer, type Virtualizer } from '#weftkit/core/foundation/lists/virtualizer.ts';

const ROW_PX = 64;
/** What of a window's height its bar, the pane's header and the composer take. */
const AROUND_PX = 136;

/** The log whose rows the browser's search finds, drawn or not. */
export function MessageListFindable(props: MessageListProps) {
  const { rows, head, reset, keep, scrollRef, onPresent } = props;
  const [list] = useState(() => createList(props));
  const { virtualizer } = list;
  const log = useLog(props, (index) => virtualizer.scrollToIndex(index, { align: 'center' }));

  // The old `head` is compared before `Object.assign` overwrites it. Another head in the same
  // channel means rows above, and only a reader who isn't following the end needs `prepend` to
  // keep their place.
  if (list.rows !== rows) {
    const isOlder = head !== list.head && reset === list.reset && !log.get().following;
    if (isOlder) log.prepend();
    Object.assign(list, { rows, head, reset });
  }
  list.keep = keep;

  const items = useSyncExternalStore(virtualizer.subscribe, virtualizer.items);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is the rows that changed
  useLayoutEffect(() => virtualizer.refresh(), [virtualizer, rows]);

  // `list`, `virtualizer` and `log` each last as long as the component, so this stays the same
  // function. Another one would make `LogFrame` release the scroller and connect it anew.
  const connect = useCallback(
    (element: HTMLElement) => {
      return joinReleases([
        list.busy.connect(element),
        log.connect(element),
        virtualizer.connect(element, { findable: true }),
      ]);
    },
    [list, virtualizer, log],
  );

  return (
    <LogFrame log={log} connect={connect} scrollRef={scrollRef} onPresent={onPresent}>
      <div className="relative shrink-0" style={{ height: virtualizer.size() }}>
        {items.map(({ index, key, start, found }) =>
          index < rows.count ? (
            <div
              key={key}
              data-row={key}
              data-found={found && ''}
              ref={(element) => virtualizer.measure(index, element)}
              style={{ top: start }}
              className="absolute inset-x-0 flow-root transition-[background-color] duration-700 data-found:bg-primary-soft data-found:duration-150"
            >
              <ListRow kept={keptOf(list.kept, key)} row={rows.draw(index)} />
            </div>
          ) : null,
        )}
      </div>
    </LogFrame>
  );
}

type List = {
  rows: ListRows;
  head: string | undefined;
  reset: string | undefined;
  keep: string | undefined;
  busy: ReturnType<typeof watchBusyRows>;
  kept: Map<string, Map<string, unknown>>;
  virtualizer: Virtualizer;
};

/** What one mounted list remembers between its drawings. */
function createList({ rows, head, reset }: MessageListProps): List {
  // Made before the virtualizer because the callbacks below close over it. `Object.assign` at the
  // end returns this same object, so they see whatever a later drawing writes into it.
  const list: Omit<List, 'virtualizer'> = {
    rows,
    head,
    reset,
    keep: undefined,
    busy: watchBusyRows(),
    kept: new Map(),
  };
  const virtualizer = createVirtualizer({
    count: () => list.rows.count,
    version: () => list.rows,
    stays: (before) => sameUpTo(before.steady ?? [], list.rows.steady ?? []),
    key: (index) => list.rows.key(index),
    estimate: (index) => list.rows.height?.(index) ?? ROW_PX,
    overscan: 6,
    scrollMargin: PAD,
    // Asked for anew at each call: a window 800 pixels high gives 800 - 136 = 664.
    endView: () => innerHeight - AROUND_PX,
    findable: (index) => list.rows.text(index),
    keep: () => keptRows(list.rows, list.busy.get(), list.keep),
  });
  return Object.assign(list, { virtualizer });
}
