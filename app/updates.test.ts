/*
 * Drives a packaged Mac shell with a fake updater and clock, from the first check through a
 * channel change to an installation.
 */
import { expect, test } from 'vitest';
import { createShellTest } from '#app/testing/launch.ts';

const FEEDS = `https://backend.test/releases/darwin-${process.arch}`;

test('a packaged Mac looks for updates of its channel, and installs one that is there', async () => {
  const { start, page, updater, time, change, store } = createShellTest({ system: 'mac' });
  await start();
  expect(updater?.checks).toEqual([`${FEEDS}/feed.json`]);
  await change({ drafts: { c1: 'typed' } });
  await change({ updateChannel: 'latest' });
  // This is the full interval between timed checks, so one more check joins the one from the
  // channel change.
  await time.advance(4 * 60 * 60 * 1000);
  expect(updater?.checks.slice(1)).toEqual([`${FEEDS}/latest.json`, `${FEEDS}/latest.json`]);

  await page().call('shell.installUpdate');
  expect(updater?.installed).toBe(false);
  // An empty version falls back to a fixed text, which keeps the stored update truthy;
  // `installUpdate` returns early without it.
  updater?.download('');
  expect((await store('shell')).update).toBe('the latest version');
  await page().call('shell.installUpdate');
  expect(updater?.installed).toBe(true);
  // The quit that follows must not be caught by closing to the tray.
  page().close();
  expect(page).toThrow('No window is open');
});
