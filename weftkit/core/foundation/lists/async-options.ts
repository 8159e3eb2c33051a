/** Options that are searched elsewhere, while the person types. */

export type AsyncOptionsState<Item = unknown> = {
  readonly query: string;
  readonly items: readonly Item[];
  readonly status: 'idle' | 'loading' | 'error';
  readonly error: unknown;
  /** Whether a further page can be had. */
  readonly hasMore: boolean;
};
