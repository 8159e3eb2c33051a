/** A log of many rows as a chat draws it, for tests and figures: the least that an owner has to do. */
import { memo, useCallback, useLayoutEffect, useSyncExternalStore } from 'react';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { createStickToBottom } from '#weftkit/core/foundation/lists/stick-to-bottom.ts';
import { createVirtualizer } from '#weftkit/core/foundation/lists/virtualizer.ts';

export type LongListRow = {
  readonly id: string;
  readonly name: string;
  readonly text: string;
  /** A row that belongs to the one above it has no picture and no name. */
  readonly continues?: boolean;
  /** Pixels that it grows by before its text and after it. */
  readonly above?: number;
  readonly below?: number;
};

const PAD = 16;
const WORDS =
  'we could meet at the harbour after lunch and look for the boat that nobody wanted last year'.split(
    ' ',
  );

/** Up to 60 words each, always the same ones for the same index. */
export function longListRow(index: number): LongListRow {
  const length = 1 + ((index * 37) % 60);
  const words = Array.from({ length }, (_, word) => WORDS[(index * 7 + word * 3) % WORDS.length]);
  return { id: `r${index}`, name: `Person ${index % 50}`, text: `${index}: ${words.join(' ')}` };
}

/** The moving parts of one list, which belong to whoever mounts it. */
export function createLongList(initial: readonly LongListRow[]) {
  let rows = initial;
  const virtualizer = createVirtualizer({
    count: () => rows.length,
    key: (index) => rows[index]?.id,
    estimate: () => 64,
    overscan: 6,
    scrollMargin: PAD,
    findable: (index) => `${rows[index]?.name} ${rows[index]?.text}`,
  });
  const log = createStickToBottom({ threshold: 4 });
  return {
    virtualizer,
    log,
    rows: () => rows,
    show(next: readonly LongListRow[]) {
      const isOlder = next.length > rows.length && next.at(-1)?.id === rows.at(-1)?.id;
      if (isOlder && !log.get().following) log.prepend();
      rows = next;
    },
  };
}

export function LongList({
  list,
  rows,
  height = 600,
  width = 640,
}: {
  readonly list: ReturnType<typeof createLongList>;
  readonly rows: readonly LongListRow[];
  readonly height?: number;
  readonly width?: number | string;
}) {
  const { virtualizer, log } = list;
  if (list.rows() !== rows) list.show(rows);
  const items = useSyncExternalStore(virtualizer.subscribe, virtualizer.items);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it's the rows that changed.
  useLayoutEffect(() => virtualizer.refresh(), [virtualizer, rows]);
  const connect = useCallback(
    (element: HTMLElement | null) =>
      element
        ? joinReleases([virtualizer.connect(element, { findable: true }), log.connect(element)])
        : undefined,
    [virtualizer, log],
  );
  return (
    <div
      ref={connect}
      role="log"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: its reader scrolls it by keys.
      tabIndex={0}
      style={{ position: 'relative', height, width, overflowY: 'auto', background: '#fff' }}
    >
      <div
        style={{
          boxSizing: 'border-box',
          minHeight: '100%',
          padding: `${PAD}px 0`,
          display: 'flex',
          flexDirection: 'column',
          justifyContent: 'flex-end',
        }}
      >
        <div style={{ position: 'relative', flexShrink: 0, height: virtualizer.size() }}>
          {items.map(({ index, key, start, found }) => {
            const row = rows[index];
            return (
              row && (
                <div
                  key={key}
                  data-row={key}
                  data-found={found && ''}
                  ref={(element) => virtualizer.measure(index, element)}
                  style={{ position: 'absolute', top: start, insetInline: 0 }}
                >
                  <LongListLine row={row} />
                </div>
              )
            );
          })}
        </div>
      </div>
    </div>
  );
}

/** Drawn once, though its row moves as others are measured. */
export const LongListLine = memo(({ row }: { readonly row: LongListRow }) => {
  const { name, text, continues, above = 0, below = 0 } = row;
  return (
    <div style={{ display: 'flex', gap: 12, padding: '3px 16px', font: '15px/1.4 sans-serif' }}>
      {continues ? <div style={{ width: 40 }} /> : <Picture name={name} />}
      <div style={{ flex: 1, minWidth: 0 }}>
        {!continues && <strong>{name}</strong>}
        <div style={{ height: above }} />
        <p style={{ margin: 0 }}>{text}</p>
        <div style={{ height: below }} />
      </div>
    </div>
  );
});

const FACES = Array.from({ length: 10 }, (_, hue) => {
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="80" height="80"><rect width="80" height="80" fill="hsl(${hue * 36} 60% 60%)"/><circle cx="40" cy="34" r="16" fill="#fff"/></svg>`;
  return `data:image/svg+xml,${encodeURIComponent(drawing)}`;
});

function Picture({ name }: { readonly name: string }) {
  const face = FACES[Number(name.at(-1)) || 0];
  return <img src={face} alt="" width={40} height={40} style={{ borderRadius: 20 }} />;
}
