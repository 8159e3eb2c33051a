import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { keepPresence } from '#src/chat/presence/heartbeat.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/** A window's presence, and all that the backend hears of it. */
function startPresence(versions: (string | undefined)[] = []) {
  const heard: string[] = [];
  const sessions = new Set<string>();
  const page = new EventTarget();
  let updates = 0;
  const hear = (what: string) => (input: { session: string; idle?: boolean }) => {
    sessions.add(input.session);
    heard.push(input.idle ? `${what} idle` : what);
  };
  const stop = keepPresence({
    beat: async (input) => {
      hear('beat')(input);
      // Without versions each beat fails after it was recorded, so the beats must go on despite
      // failures.
      if (!versions.length) throw new TypeError('Failed to fetch');
      return { version: versions.shift() };
    },
    end: hear('end'),
    backendUpdated: () => updates++,
    page,
  });
  return { heard, sessions, page, stop, updates: () => updates };
}

test('a window is heard of every half minute, under one session, until it goes', async () => {
  const { heard, sessions, page, stop } = startPresence();
  await vi.advanceTimersByTimeAsync(60_000);
  page.dispatchEvent(new Event('pagehide'));
  stop();
  stop();
  await vi.advanceTimersByTimeAsync(60_000);
  page.dispatchEvent(new Event('pagehide'));
  // Beats come at 0, 30 and 60 seconds. The four signals to go give two ends in all, and the clock
  // adds no beat after them.
  expect(heard).toEqual(['beat', 'beat', 'beat', 'end', 'end']);
  expect(sessions.size).toBe(1);
});

test('coming back after a while is told at once', async () => {
  const { heard, page, stop } = startPresence();
  await vi.advanceTimersByTimeAsync(301_000);
  expect(heard.at(-1)).toBe('beat idle');
  // Emptied in place, because the backend goes on writing to this same array.
  heard.length = 0;
  page.dispatchEvent(new Event('pointermove'));
  // The clock hasn't moved, so the beat was sent by the event itself.
  expect(heard).toEqual(['beat']);
  stop();
});

test('another backend than at first is told, also when one answer does not say', async () => {
  // Beats at 0, 30 and 60 seconds take 'a', 'a' and no version, which isn't a change. Those at 90
  // and 120 take 'b' twice, and only the first is told.
  const { updates, stop } = startPresence(['a', 'a', undefined, 'b', 'b']);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(updates()).toBe(0);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(updates()).toBe(1);
  stop();
});
