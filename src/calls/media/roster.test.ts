/*
 * Plays lists of sessions to a roster under fake timers and records who joins and leaves as "+"
 * and "-" entries. The window's own session vanishing from the list starts the time of grace,
 * during which nobody is dropped unless the same user is back under another session.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { Participants } from '#src/calls/media/participants.ts';
import { createRoster } from '#src/calls/media/roster.ts';

test('those who were cut off together are still in the call until all had time to come back', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const joined = new Participants();
  const events: string[] = [];
  joined.on('participantJoined', ({ id }) => events.push(`+${id}`));
  joined.on('participantLeft', ({ id }) => events.push(`-${id}`));
  let own = 'ann-1';
  const { listen } = createRoster({
    joined,
    peerId: () => own,
    pull: () => () => {},
    speakUp() {},
    onKicked() {},
  });
  // The first three letters are the user, so "ben-1" and "ben-2" are one person.
  const list = (...sessions: string[]) =>
    listen(
      sessions.map((session) => ({ session, userId: session.slice(0, 3), name: '', tracks: {} })),
    );

  list('ann-1', 'ben-1', 'cat-1');
  list('ann-1', 'ben-1');
  expect(events.splice(0)).toEqual(['+ben-1', '+cat-1', '-cat-1']);

  // The backend was started anew, and knows nobody at first.
  list();
  own = 'ann-2';
  list('ann-2');
  expect(events).toEqual([]);
  list('ann-2', 'ben-2');
  expect(events.splice(0)).toEqual(['-ben-1', '+ben-2']);

  // Who goes now shows a little later, as would somebody who never came back.
  list('ann-2');
  // The ten seconds run from the empty list, as no time has passed since: 9,000 ms are not enough,
  // 1,000 more are.
  vi.advanceTimersByTime(9_000);
  expect(events).toEqual([]);
  vi.advanceTimersByTime(1_000);
  expect(events).toEqual(['-ben-2']);
});
