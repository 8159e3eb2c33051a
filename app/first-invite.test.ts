/*
 * Starts shells with stubbed backend answers and reads the route they store, to pin down when an
 * invite is asked for and where its code comes from.
 */
import { mkdirSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { routeOfInvite } from '#app/first-invite.ts';
import { createShellTest, testFolder } from '#app/testing/launch.ts';

const PENDING = '/invite/pending';

test('the invite is asked for until the backend answers, and never again', async () => {
  const userData = testFolder();
  // No answer is set up for the invite here, so this start must leave no marker, and the next one
  // on the same folder asks again.
  const offline = createShellTest({ userData });
  await offline.start();

  const first = createShellTest(
    { userData },
    { answers: { [PENDING]: () => ({ body: { code: 'server-s1' } }) } },
  );
  await first.start();
  await expect.poll(async () => (await first.store('shell')).link).toBe('/join/s1');

  const second = createShellTest(
    { userData },
    { answers: { [PENDING]: () => ({ body: { code: 'x' } }) } },
  );
  await second.start();
  expect(second.backend.asks(PENDING)).toEqual([]);
});

test('the newest disk image of the last week names the invite', async () => {
  const userData = testFolder();
  // The slash and dots fail the code's pattern, so the answer counts as no code and the downloads
  // are searched.
  const shell = createShellTest(
    { userData },
    { answers: { [PENDING]: () => ({ body: { code: '../x' } }) } },
  );
  const downloads = shell.app.folder('downloads');
  mkdirSync(downloads);
  const day = 24 * 60 * 60;
  // File times are set in seconds, the clock gives milliseconds.
  const now = shell.time.now() / 1000;
  for (const [name, daysOld] of [
    ['Plenora-older.dmg', 3],
    ['Plenora-bot-b1 2.dmg', 2],
    ['Plenora-too-old.dmg', 8],
    ['Other-abc.dmg', 1],
  ] as const) {
    writeFileSync(join(downloads, name), '');
    utimesSync(join(downloads, name), now, now - daysOld * day);
  }
  await shell.start();
  // Two days beats three, and eight is past the week. The browser's " 2" is dropped, which leaves
  // "bot-b1".
  await expect.poll(async () => (await shell.store('shell')).link).toBe('/bot/b1');
});

test('a plain code is an invite', () => {
  expect(routeOfInvite('abc')).toBe('/invite/abc');
});
