/*
 * Checks how the browser's figures become a reading, a grade and a store that samples over time.
 * Made-up reports take the place of a real connection, and fake timers move the store from one
 * sample to the next.
 */
import { expect, test, vi } from 'vitest';
import { connectionStore, quality, read } from '#src/calls/media/connection.ts';

// The limits belong to the better grade: a loss of 3 is still good, 3.1 is fair. A missing figure
// counts as 0.
test.each([
  [{}, 'good'],
  [{ loss: 3, ping: 200 }, 'good'],
  [{ loss: 3.1 }, 'fair'],
  [{ ping: 201 }, 'fair'],
  [{ loss: 10, ping: 400 }, 'fair'],
  [{ loss: 10.1 }, 'poor'],
  [{ ping: 401 }, 'poor'],
] as const)('%j is %s', (figures, expected) => {
  expect(quality(figures)).toBe(expected);
});

/** A call whose browser tells these figures, one report after the other. */
function createCall(...reports: object[][]) {
  // The last report stays and is repeated, so sampling more often than planned does no harm.
  const getStats = async () => {
    const entries = reports.length > 1 ? reports.shift() : reports[0];
    return new Map(entries?.map((entry, index) => [String(index), entry])) as RTCStatsReport;
  };
  return { self: { producers: [{ kind: 'audio', getStats }] as const } };
}

const way = (seconds: number) => ({
  type: 'candidate-pair',
  nominated: true,
  currentRoundTripTime: seconds,
});
const sent = (packetsSent: number) => ({ type: 'outbound-rtp', packetsSent });
const received = { type: 'remote-inbound-rtp', fractionLost: 0.0123, jitter: 0.004 };

test('the figures are read in whole milliseconds and tenths of a per cent', async () => {
  // Were this pair counted, its 9 seconds would win, as the highest ping is kept.
  const unused = { ...way(9), nominated: false };
  const { self } = createCall([way(0.0214), unused, sent(3), sent(4), received]);
  expect(await read(self)).toEqual({ ping: 21, loss: 1.2, jitter: 4, sent: 7 });
});

test('loss counts only while something goes out, and the ping stays', async () => {
  vi.useFakeTimers();
  // The packets go 10, 20, 20. The first sample has nothing to compare with and the third shows no
  // growth, so only the second may tell loss.
  const call = createCall(
    [way(0.3), sent(10), received],
    [sent(20), received],
    [sent(20), received],
  );
  const store = connectionStore(call);
  const release = store.subscribe(() => {});
  // Lets the first reading settle without reaching the next sample.
  await vi.advanceTimersByTimeAsync(0);
  expect(store.getSnapshot()).toEqual({ quality: 'fair', ping: 300 });
  await vi.advanceTimersByTimeAsync(2_000);
  expect(store.getSnapshot()).toEqual({ quality: 'fair', ping: 300, loss: 1.2, jitter: 4 });
  await vi.advanceTimersByTimeAsync(2_000);
  expect(store.getSnapshot()).toEqual({ quality: 'fair', ping: 300 });
  release();
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});
