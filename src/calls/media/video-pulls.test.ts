/*
 * Runs `createVideoPulls` against fakes that log each pull, end, show and hide in one list, so the
 * tests can check their order. No track arrives until a test calls `arrive`.
 */
import { expect, test } from 'vitest';
import { createVideoPulls } from '#src/calls/media/video-pulls.ts';

const track = (id: string) => ({ id }) as MediaStreamTrack;

function openPulls() {
  /** What was done, in order: "pull c1", "end c1", "show camera", "hide camera". */
  const done: string[] = [];
  // Callbacks stay here after their pull has ended, so a test can still deliver a track too late.
  const arrive = new Map<string, (track: MediaStreamTrack) => void>();
  const pulls = createVideoPulls({
    pull(_, name, arrived) {
      done.push(`pull ${name}`);
      arrive.set(name, arrived);
      return () => done.push(`end ${name}`);
    },
    show: (_, kind, shown) => done.push(`${shown ? `show ${shown.id} as` : 'hide'} ${kind}`),
  });
  return {
    ...pulls,
    arrive: (name: string) => arrive.get(name)?.(track(name)),
    // Empties the log: the next expectation sees only what came after.
    done: () => done.splice(0),
  };
}

test('a camera that comes back under the same name shows without being fetched again', () => {
  const { sync, arrive, done } = openPulls();
  sync('s', { camera: 'c1' });
  arrive('c1');
  // The same track already shows, so this adds nothing to the log.
  sync('s', { camera: 'c1' });
  expect(done()).toEqual(['pull c1', 'show c1 as camera']);
  sync('s', {});
  sync('s', { camera: 'c1' });
  expect(done()).toEqual(['hide camera', 'show c1 as camera']);
});

test('what arrives late shows only while it is still listed', () => {
  const { sync, arrive, drop, done } = openPulls();
  sync('s', { camera: 'c1' });
  sync('s', {});
  arrive('c1');
  sync('s', { camera: 'c1' });
  expect(done()).toEqual(['pull c1', 'show c1 as camera']);
  sync('s', { camera: 'c2', screen: 's1' });
  // The entry for c1 has been replaced, so its track is ignored.
  arrive('c1');
  arrive('s1');
  expect(done()).toEqual(['end c1', 'hide camera', 'pull c2', 'pull s1', 'show s1 as screen']);
  // Ends both pulls without hiding s1; c2 then finds no session.
  drop('s');
  arrive('c2');
  expect(done()).toEqual(['end c2', 'end s1']);
});
