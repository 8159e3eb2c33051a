import type { InputSource } from '#weftkit/core/foundation/kernel/details.ts';
import type { Within } from '#weftkit/core/page/observe/observe.ts';

/** One change, or a run of like changes. */
export type HistoryEntry = {
  readonly id: string;
  readonly ref: string;
  readonly label: string;
  readonly key: string;
  readonly value: unknown;
  readonly previous: unknown;
  readonly source: InputSource;
  readonly reason: string;
  /** The values are private, and can't be put back. */
  readonly redacted: boolean;
  /** `undoSource` put it back. */
  readonly reverted: boolean;
};

/** What couldn't be put back, with the value it should have had. */
export type FailedStep = {
  readonly ref: string;
  readonly key: string;
  readonly value: unknown;
};

export type HistoryOptions = {
  /** The state keys that it records: `value`, `checked` and `pressed` without it. */
  readonly keys?: readonly string[];
  /** The whole page without it. */
  readonly within?: Within;
  /** False records each change and each step of a gesture by itself. */
  readonly coalesce?: boolean;
};

export type PageHistory = {
  /** The oldest first. */
  entries(): readonly HistoryEntry[];
  /** How many entries are applied. */
  position(): number;
  /** Hears whenever the entries or the position change. */
  subscribe(listener: () => void): () => void;
  /** Puts the page to how it was after that many entries. */
  seek(position: number): Promise<FailedStep[]>;
  /** Puts back what one source changed, and keeps what the others did. */
  undoSource(source: InputSource): Promise<FailedStep[]>;
  /** Forgets every entry, and leaves the page as it is. */
  clear(): void;
  destroy(): void;
};
