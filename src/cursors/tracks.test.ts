/*
 * Checks how a pointer's place is worked out from its samples, and how tracks follow a feed. The
 * feed is a plain signal and the times are made up, so no test has to wait.
 */
import { expect, test } from 'vitest';
import { createSignal } from '#common/signal.ts';
import type { PresenceCursor } from '#src/cursors/share-cursors.ts';
import { at, presenceTracks } from '#src/cursors/tracks.ts';

const sample = (time: number, x: number) => ({ at: time, x, y: x / 2 });

test.each([
  ['between two samples', [sample(0, 0), sample(100, 1)], 25, 0.25],
  ['after the newest', [sample(0, 0), sample(100, 1)], 500, 1],
  ['before the oldest', [sample(50, 0.2), sample(100, 1)], 10, 0.2],
  ['at a moment with two samples', [sample(0, 0), sample(50, 0.4), sample(50, 0.8)], 50, 0.8],
])('a pointer is drawn %s', (_, samples, time, x) => {
  expect(at(samples, time).x).toBeCloseTo(x);
});

test('tracks follow the feed while somebody looks, and begin anew after that', () => {
  const { listen, emit } = createSignal<PresenceCursor>();
  const { getSnapshot, subscribe } = presenceTracks({ subscribe: listen });
  const move = (id: string, time: number) =>
    emit({ id, name: id, bot: false, x: 0, y: 0, at: time });

  const release = subscribe(() => {});
  // Of ten samples the eight newest stay, so 1 and 2 drop out.
  for (let time = 1; time <= 10; time++) move('ann', time);
  move('bob', 11);
  expect(getSnapshot().map(({ samples }) => samples.map(({ at }) => at))).toEqual([
    [3, 4, 5, 6, 7, 8, 9, 10],
    [11],
  ]);
  emit({ id: 'ann', away: true });
  expect(getSnapshot().map(({ id }) => id)).toEqual(['bob']);

  release();
  // With its only watcher released, the store no longer listens, and the old tracks are gone as
  // well.
  move('ann', 12);
  expect(getSnapshot()).toEqual([]);
});
