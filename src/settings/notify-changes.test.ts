/*
 * Checks, at a fixed time, which places count as muted or turned down and how each of them reads.
 */
import { expect, test } from 'vitest';
import { changesOf } from '#src/settings/notify-changes.tsx';
import { changeText } from '#storybook/src/components/app/settings/notify-changes.tsx';

const HOUR_MS = 3_600_000;
const now = Date.parse('2026-05-03T10:00:00');

test('what was muted or turned down is listed, also where nobody knows its name', () => {
  // `over` ended a millisecond ago and `loud` has the level that counts as unchanged, so both drop
  // out. `far` has no name here, and 400 days ahead it reads as a mute without an end.
  const prefs = {
    muted: { saw: now + HOUR_MS, over: now - 1, far: now + 400 * 24 * HOUR_MS },
    levels: { saw: 'mentions', loud: 'all', quiet: 'none' },
  } as const;
  const names = {
    saw: { kind: 'channel', name: 'saw', where: 'Workshop' },
    quiet: { kind: 'dm', name: 'Ann' },
  } as const;
  const changes = changesOf(prefs, names, now);
  expect(changes.map(({ name }) => name)).toEqual(['saw', 'A channel or thread', 'Ann']);
  expect(changes.map((change) => changeText(change, now))).toEqual([
    expect.stringMatching(/^Workshop · muted until \d.* · only @mentions$/),
    'In another server · muted until you turn it back on',
    'nothing',
  ]);
});
