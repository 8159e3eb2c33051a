import type { ReactNode, Ref } from 'react';

/** The rows of a conversation's log, oldest first. Only those near the view are drawn. */
export type ListRows = {
  count: number;
  /** Tells a row from the others for as long as it exists. */
  key: (index: number) => string;
  /** Where this holds the same object as before, the row at that place still has its key. */
  steady?: readonly object[];
  draw: (index: number) => ReactNode;
  /** What the browser's search finds it by. */
  text: (index: number) => string;
  /** About how many pixels high a row is. The better the guess, the less is drawn anew. */
  height?: (index: number) => number;
};

export type MessageListProps = {
  /** Another object whenever a row has come, gone or changed. */
  rows: ListRows;
  /** The oldest message that is loaded: where another one is, rows have come above. */
  head: string | undefined;
  /** The channel: another one begins at its end. */
  reset: string;
  /** Goes to the end and follows it, at each change. */
  toEnd: number;
  /** Brings a row into the middle; each `n` is another jump. */
  target?: { index: number; n: number } | undefined;
  /** A row that stays mounted wherever the list is scrolled to, by its key. */
  keep?: string | undefined;
  /** The person went back to the end. */
  onPresent?: (() => void) | undefined;
  /** There are more rows than anybody needs who is at the end: the oldest may go. */
  onLong?: (() => void) | undefined;
  /** Gets the log itself, to be focused. */
  scrollRef?: Ref<HTMLDivElement> | undefined;
};

/** Pixels above the first row and below the last. */
export const PAD = 16;

/** With more rows than that, a log is long. */
export const LONG_ROWS = 2_000;

/** So near to the end counts as being there. */
export const NEAR_PX = 4;

/** What a row is given by for its element. */
export const ROW = 'data-row';
