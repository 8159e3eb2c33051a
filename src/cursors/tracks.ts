/** Where other people's pointers have been lately, so that they can be drawn moving without jumps. */

import type { Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import type { CursorFeed, PresenceCursor } from '#src/cursors/share-cursors.ts';

type Sample = { x: number; y: number; at: number };

export type CursorTrack = {
  id: string;
  name: string;
  bot: boolean;
  /** The newest few, oldest first; never empty. */
  samples: readonly Sample[];
};

const MAX_SAMPLES = 8;
const NO_TRACKS: readonly CursorTrack[] = [];

/** Listens to the feed for as long as somebody watches. */
export function presenceTracks(feed: CursorFeed) {
  const watchers = createWatchers();
  let tracks = NO_TRACKS;
  let stop: Release | undefined;

  // Replaces the array and leaves the old one untouched: React compares snapshots by identity and
  // would not notice an edit in place.
  function take(cursor: PresenceCursor) {
    tracks = cursor.away ? without(tracks, cursor.id) : withSample(tracks, cursor);
    watchers.notify();
  }

  return {
    getSnapshot: () => tracks,

    subscribe(notify: () => void): Release {
      const release = watchers.add(notify);
      // However many watch, the feed is subscribed to once, by the first of them.
      stop ??= feed.subscribe(take);
      return () => {
        release();
        if (watchers.size()) return;
        stop?.();
        stop = undefined;
        // Whoever watches next must not see pointers from before the pause.
        tracks = NO_TRACKS;
      };
    },
  };
}

function without(tracks: readonly CursorTrack[], id: string) {
  // An unknown id gives back the same array, so nothing is drawn again.
  return tracks.some((track) => track.id === id)
    ? tracks.filter((track) => track.id !== id)
    : tracks;
}

type Seen = Exclude<PresenceCursor, { away: true }>;

function withSample(tracks: readonly CursorTrack[], { id, name, bot, x, y, at }: Seen) {
  const known = tracks.find((track) => track.id === id);
  // `slice(-7)` keeps the seven newest, or all if there are fewer, and the new one makes eight.
  const samples = [...(known?.samples ?? []).slice(1 - MAX_SAMPLES), { x, y, at }];
  const track = { id, name, bot, samples };
  return known ? tracks.map((each) => (each === known ? track : each)) : [...tracks, track];
}

/** Where the pointer was at that time, between the samples around it. */
export function at(samples: readonly Sample[], time: number): { x: number; y: number } {
  const newest = samples.at(-1);
  const oldest = samples[0];
  if (!newest || !oldest) throw new Error('A cursor needs at least one sample');
  // A pointer rests at its newest sample; it is not carried on beyond it.
  if (time >= newest.at) return newest;

  const index = samples.findLastIndex((sample) => sample.at <= time);
  const before = samples[index];
  const after = samples[index + 1];
  // Before the oldest sample the index is -1, so there is no `before`.
  if (!before || !after) return oldest;
  // With samples at 0 and 100, time 25 gives 0.25, a quarter of the way from one to the other.
  const part = after.at === before.at ? 1 : (time - before.at) / (after.at - before.at);
  const between = (from: number, to: number) => from + (to - from) * part;
  return { x: between(before.x, after.x), y: between(before.y, after.y) };
}
