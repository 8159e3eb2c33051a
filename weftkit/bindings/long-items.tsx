/** Shows a list of thousands by the rows that are near the view. */
import {
  memo,
  type ReactNode,
  useCallback,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import type { ItemContent, ListParts } from '#weftkit/bindings/list-items.tsx';
import type { ListData } from '#weftkit/core/foundation/lists/engine/list-data.ts';
import { type OptionRow, optionRows } from '#weftkit/core/foundation/lists/parts/option-rows.ts';
import {
  createRowsInView,
  type RowsOwner,
} from '#weftkit/core/foundation/lists/parts/rows-in-view.ts';
import type { Virtualizer } from '#weftkit/core/foundation/lists/virtualizer.ts';

export function LongItems({
  items,
  parts,
  keyOf,
  list,
  content,
}: {
  readonly items: ListData;
  readonly parts: ListParts;
  readonly keyOf: (value: unknown) => string;
  readonly list: RowsOwner;
  readonly content: ItemContent;
}) {
  const place = useRef<HTMLDivElement>(null);
  // Made once, on the first render. A different `list` passed later would not be taken up.
  const [{ virtualizer, show, rows: shown, connect, refresh }] = useState(() =>
    createRowsInView(list),
  );
  // `items` and `keyOf` must keep their identity between renders, or all rows are built anew each
  // time.
  const { rows, longest } = useMemo(() => optionRows(items, keyOf), [items, keyOf]);
  // Happens during the render, ahead of the read below, so that what is drawn belongs to these
  // rows. The comparison limits it to rows that are new.
  if (shown() !== rows) show(rows);
  const drawn = useSyncExternalStore(virtualizer.subscribe, virtualizer.items, virtualizer.items);

  useLayoutEffect(() => (place.current ? connect(place.current) : undefined), [connect]);
  // Effects run in the order they're written, so on mount the element is connected before it's
  // refreshed.
  useLayoutEffect(() => {
    if (place.current) refresh(place.current, rows);
  }, [rows, refresh]);

  const draw = ({ index, start }: (typeof drawn)[number]) => {
    const row = rows[index];
    const given = { virtualizer, index, start, parts, content };
    return row && <Row key={row.key} row={row} {...given} />;
  };
  // Rows without a group share the key `undefined`, even with groups between them. Where they show
  // comes from `start`, not from their order among the children.
  const groups = Map.groupBy(drawn, ({ index }) => rows[index]?.group);
  const children: ReactNode[] = [];
  for (const [group, members] of groups) {
    if (group === undefined) {
      children.push(...members.map(draw));
      continue;
    }
    // Searches all rows, not just the drawn ones, as the label may be scrolled far away.
    const label = rows.find((row) => row.type === 'label' && row.group === group);
    const isShown = members.some(({ index }) => rows[index] === label);
    // The group must not be positioned: its rows are absolute, and `start` counts from the top of
    // the whole list, not of the group.
    children.push(
      <parts.Group key={`group-${group}`} style={{ position: 'static' }}>
        {/* The group keeps its name while its label is out of view. */}
        {label?.type === 'label' && !isShown && (
          <div hidden>
            <parts.GroupLabel>{label.label}</parts.GroupLabel>
          </div>
        )}
        {members.map(draw)}
      </parts.Group>,
    );
  }
  // The full height gives the scrollbar its range, though only a few rows are there, and the
  // relative position is what their `top` refers to.
  return (
    <div role="none" ref={place} style={{ position: 'relative', height: virtualizer.size() }}>
      {/* Gives a popup the width of its widest option, whichever are drawn. */}
      <div
        aria-hidden
        style={{ height: 0, overflow: 'hidden', whiteSpace: 'nowrap', paddingInline: '2em' }}
      >
        {longest}
      </div>
      {children}
    </div>
  );
}

type RowProps = {
  readonly row: OptionRow;
  readonly parts: ListParts;
  readonly content: ItemContent;
};

/** Puts a row in its place. What it shows stays as it is while the list scrolls. */
const Row = memo(function Row({
  virtualizer,
  index,
  start,
  ...row
}: RowProps & {
  readonly virtualizer: Virtualizer;
  readonly index: number;
  readonly start: number;
}) {
  // React calls a ref anew when the function changes, first with null. Kept stable, it doesn't
  // measure again just because `start` moved.
  const measure = useCallback(
    (element: HTMLElement | null) => virtualizer.measure(index, element),
    [virtualizer, index],
  );
  return (
    <div role="none" ref={measure} style={{ position: 'absolute', top: start, insetInline: 0 }}>
      <RowContent {...row} />
    </div>
  );
});

/**
 * Compared by identity, so a `content` function made on each render of the caller draws these rows
 * anew each time.
 */
const RowContent = memo(function RowContent({ row, parts, content }: RowProps) {
  if (row.type === 'separator') return <parts.Separator />;
  if (row.type === 'label') return <parts.GroupLabel>{row.label}</parts.GroupLabel>;
  // This `index` belongs to the option. The one that `Row` gets counts rows, labels and separators
  // included, and isn't handed on.
  const { item, index } = row;
  const { value, label, disabled, keywords, confirm } = item;
  return (
    <parts.Item
      value={value}
      label={label}
      disabled={disabled}
      index={index}
      {...(keywords && { keywords })}
      {...(confirm && { 'data-agent-confirm': confirm })}
    >
      {content(item)}
    </parts.Item>
  );
});
