/*
 * Plays Chromium's side of the pipe with fake sessions and a fake clock, and follows one companion
 * through three stages. A refused load makes calls reject, a load whose worker stays silent does
 * so after a timeout, and a worker that reports at last makes them work again.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { createCompanion } from '#app/platform/chromium/companion.ts';
import type { Session } from '#app/platform/chromium/pipe.ts';

const LONG_MS = 60_000;

/** A session whose commands all get that answer, and whose events the test plays. */
function createSession(answer: () => Promise<unknown>) {
  // Keeps one listener for an event; a later one for the same event replaces it.
  const listeners = new Map<string, (params: object) => void>();
  const on = (event: string, listener: (params: object) => void) => listeners.set(event, listener);
  return {
    session: { on, tell() {}, send: answer } as unknown as Session,
    play: (event: string) => listeners.get(event)?.({}),
  };
}

test('an extension that Chromium lets not run keeps nobody waiting, and works once it does', async () => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => void vi.useRealTimers().restoreAllMocks());
  const barred = vi.fn();
  const companion = createCompanion(() => {}, barred);
  const page = createSession(async () => ({}));

  const refusing = createSession(() => Promise.reject(new Error('Forbidden by policy')));
  await companion.join(refusing.session, page.session, () => {});
  await expect(companion.call('setRules', [])).rejects.toThrow('Forbidden by policy');
  expect(barred).toHaveBeenLastCalledWith(true);

  // Another Chromium takes the extension, and starts it late.
  companion.reset();
  const silent = createSession(async () => ({ id: 'ours' }));
  await companion.join(silent.session, page.session, () => {});
  // The expectation is attached before the clock moves, so the rejection finds a handler when the
  // timer fires.
  const called = expect(companion.call('setRules', [])).rejects.toThrow('not started');
  // The 60 seconds pass the companion's limit of 30, whose timer ends the waiting call.
  await vi.advanceTimersByTimeAsync(LONG_MS);
  await called;

  const worker = createSession(async () => ({ result: { value: 'done' } }));
  companion.attach(worker.session, () => {});
  // Only this console event makes the attached session the worker; attaching alone leaves calls
  // waiting.
  worker.play('Runtime.consoleAPICalled');
  expect(barred).toHaveBeenLastCalledWith(false);
  expect(await companion.call('setRules', [])).toBe('done');
});
