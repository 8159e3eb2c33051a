/** Where each emoji of the picker lies, in rows beneath headings, and where the arrow keys lead. */
import type { FoundEmoji } from '#storybook/src/lib/emoji/search-emoji.ts';
import { stepFor } from '#weftkit/core/foundation/focus/collection.ts';

export const COLUMNS = 9;
export const ROW_PX = 34;
export const HEADING_PX = 28;

export type EmojiSection = { readonly label?: string; readonly emoji: readonly FoundEmoji[] };

export type EmojiRow = {
  readonly index: number;
  readonly top: number;
  readonly emoji: readonly FoundEmoji[];
};

export type Cell = { readonly row: number; readonly column: number };

export type EmojiRows = ReturnType<typeof layOutEmoji>;

export const FIRST_CELL: Cell = { row: 0, column: 0 };

/** Their places are known without drawing any: thousands cost no more than those in view. */
export function layOutEmoji(sections: readonly EmojiSection[]) {
  const rows: EmojiRow[] = [];
  let height = 0;
  const groups = sections
    .filter(({ emoji }) => emoji.length > 0)
    .map(({ label, emoji }) => {
      const top = height;
      const first = rows.length;
      if (label) height += HEADING_PX;
      for (let at = 0; at < emoji.length; at += COLUMNS) {
        rows.push({ index: rows.length, top: height, emoji: emoji.slice(at, at + COLUMNS) });
        height += ROW_PX;
      }
      return { label, top, height: height - top, rows: rows.slice(first) };
    });
  return { groups, rows, height };
}

/** The cell that an arrow key leads to: sideways on into the next row, at the ends nowhere. */
export function cellBeside(
  rows: readonly EmojiRow[],
  { row, column }: Cell,
  key: string,
  rtl: boolean,
): Cell {
  const lastOf = (index: number) => (rows[index]?.emoji.length ?? 0) - 1;
  const across = Number(stepFor(key, 'horizontal', rtl) ?? 0);
  if (across && column + across >= 0 && column + across <= lastOf(row)) {
    return { row, column: column + across };
  }
  const next = row + (across || (key === 'ArrowUp' ? -1 : 1));
  if (!rows[next]) return { row, column };
  if (across) return { row: next, column: across < 0 ? lastOf(next) : 0 };
  return { row: next, column: Math.min(column, lastOf(next)) };
}
