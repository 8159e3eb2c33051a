/*
 * Runs sign-in changes through syncTelemetry, one of them overtaken and one with a failing load,
 * and checks what a listener of onPerson was told.
 */
import { expect, onTestFinished, test } from 'vitest';
import { onPerson, syncTelemetry } from '#src/telemetry.ts';

test('whoever reports crashes hears who is signed in, and nothing that came too late', async () => {
  const heard: (string | undefined)[] = [];
  onTestFinished(onPerson((id) => heard.push(id)));
  const config = { distinctId: 'p1' };

  await syncTelemetry(true, async () => config);
  let answer = (_: typeof config) => {};
  const late = syncTelemetry(
    true,
    () =>
      new Promise((resolve) => {
        answer = resolve;
      }),
  );
  await syncTelemetry(false, async () => config);
  answer(config);
  await late;
  await syncTelemetry(true, () => Promise.reject(new Error('offline')));

  // The overtaken call emits nothing. The failed load counts as an empty configuration, so the
  // last call still emits undefined.
  expect(heard).toEqual(['p1', undefined, undefined]);
});
