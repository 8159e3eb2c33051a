/*
 * Works out while drawing which messages, embeds and threads came in after the first loaded list.
 * The record lives in a ref and is added to in place, so the returned object stays the same and
 * can't serve as a sign of change.
 */
import { useRef } from 'react';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';
import { sameUpTo } from '#storybook/src/lib/same-up-to.ts';

/** What came while the conversation was open, by message id: it is shown to come in. */
export type Arrivals = {
  messages: ReadonlySet<string>;
  embeds: ReadonlySet<string>;
  threads: ReadonlySet<string>;
};

type Seen = Arrivals & {
  messages: Set<string>;
  embeds: Set<string>;
  threads: Set<string>;
  ids: Set<string>;
  withEmbeds: Set<string>;
  withThread: Set<string>;
  /**
   * The latest time among the lines that aren't outgoing.
   */
  newest: number;
};

const blank = (): Seen => ({
  messages: new Set(),
  embeds: new Set(),
  threads: new Set(),
  ids: new Set(),
  withEmbeds: new Set(),
  withThread: new Set(),
  newest: 0,
});

/** Notes what is new among the lines. What older pages bring never counts as that. */
function noteArrivals(
  seen: Seen,
  lines: readonly ChatLine[],
  before: readonly ChatLine[] | undefined,
) {
  const first = !before;
  // Lines that both lists share at their start are skipped, so a message added at the end costs
  // little.
  for (const line of lines.slice(sameUpTo(before ?? [], lines))) {
    const { id, at, outgoing, embeds, thread } = line;
    const known = seen.ids.has(id);
    // With newest at 100, an unknown line of 120 has arrived, while one of 80 comes from an older
    // page. An outgoing line counts whatever its time.
    const arrived = !first && !known && (at > seen.newest || !!outgoing);
    seen.ids.add(id);
    if (arrived) seen.messages.add(id);
    // Embeds or a thread also count when they join a line that was known before, but not when an
    // older page brings them along.
    const live = !first && (known || arrived);
    if (embeds.length && !seen.withEmbeds.has(id)) {
      seen.withEmbeds.add(id);
      if (live) seen.embeds.add(id);
    }
    if (thread && !seen.withThread.has(id)) {
      seen.withThread.add(id);
      if (live) seen.threads.add(id);
    }
    // Outgoing lines are left out; else one with a later time would make somebody's message with
    // an earlier time look old.
    if (!outgoing) seen.newest = Math.max(seen.newest, at);
  }
}

export function useArrivals(lines: readonly ChatLine[], loaded: boolean): Arrivals {
  const seen = useRef<Seen>(undefined);
  const last = useRef<readonly ChatLine[]>(undefined);
  // Drawing again with the same list changes nothing, and nothing is noted before loading, so the
  // first loaded list is the one that doesn't count as new.
  if (loaded && last.current !== lines) {
    seen.current ??= blank();
    noteArrivals(seen.current, lines, last.current);
    last.current = lines;
  }
  return seen.current ?? NOTHING;
}

const NOTHING: Arrivals = blank();
