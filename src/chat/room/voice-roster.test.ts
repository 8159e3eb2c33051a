/*
 * Pins down when rosterAt drops an entry and when it only turns its live flag off, by reading one
 * roster at two moments.
 */
import { expect, test } from 'vitest';
import { rosterAt } from '#src/chat/room/voice-roster.ts';
import { personRecord } from '#src/chat/testing/records.ts';

test('people leave a roster when their time is over, and so do shared screens', () => {
  const there = (id: string, times: { until?: number; liveUntil?: number }) => ({
    ...personRecord(id),
    mute: false,
    deaf: false,
    live: true,
    ...times,
  });
  const roster = {
    v: [there('ann', {}), there('bob', { until: 10, liveUntil: 5 }), there('cy', { until: 9 })],
  };
  const at = (now: number) => rosterAt(roster, now).v?.map(({ id, live }) => `${id} ${live}`);
  expect(at(4)).toEqual(['ann true', 'bob true', 'cy true']);
  // An end equal to now counts as over, so cy is gone; bob's liveUntil of 5 has passed.
  expect(at(9)).toEqual(['ann true', 'bob false']);
});
