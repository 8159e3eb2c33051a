/** What reaches somebody from a place. */
export type NotifyLevel = 'all' | 'mentions' | 'none';

/** What a person has set, by the id of a server, channel, thread or conversation. */
export type NotifyPrefs = {
  /** Muted until then, in epoch milliseconds; a far-away time stands for "until turned back on". */
  muted: Record<string, number>;
  levels: Record<string, NotifyLevel>;
};
