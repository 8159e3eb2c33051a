/*
 * Checks how calls from a page are answered, at two depths. The first tests put a small router
 * straight behind `createBridge`, with stores that never change; the later ones start a whole
 * shell on a desktop and clock they control, and call it as its page would.
 */
import { expect, test } from 'vitest';
import { z } from 'zod';
import { createBridge } from '#app/runtime/bridge.ts';
import { defineRouter, procedure } from '#app/runtime/index.ts';
import { stores } from '#app/stores/index.ts';
import { createShellTest } from '#app/testing/launch.ts';

const trusted = procedure.trust('window:main');
/**
 * One procedure for each way a call can end: no value, a value, a declared failure, a thrown
 * error, and trust that is absent or names another window.
 */
const router = defineRouter({
  nothing: trusted.handler(() => {}),
  untrusted: procedure.handler(() => 1),
  unknownWindow: procedure.trust('window:other').handler(() => 1),
  length: trusted.input(z.string()).handler(({ input }) => input.length),
  refuses: trusted.errors({ BUSY: {} }).handler(({ fail }) => fail('BUSY', { until: 5 })),
  breaks: trusted.handler(() => Promise.reject(new Error('broken'))),
});
const answer = createBridge(
  { tests: router },
  { get: (name) => stores[name].initial, update() {}, subscribe: () => () => {} },
);

// A declared failure is an answer that resolves with `ok: false`, not a rejection. A handler that
// returns nothing is answered with `null`.
test.each([
  ['tests.nothing', undefined, { ok: true, value: null }],
  ['tests.length', 'four', { ok: true, value: 4 }],
  ['tests.refuses', undefined, { ok: false, failure: { code: 'BUSY', data: { until: 5 } } }],
])('%s is answered', async (path, input, expected) => {
  expect(await answer('main', path, input)).toEqual(expected);
});

// `tests.constructor` guards the lookup against names that every object inherits. Forbidden and
// missing procedures give the same message.
test.each([
  ['tests.untrusted', "tests.untrusted isn't available to this window"],
  ['tests.unknownWindow', "tests.unknownWindow isn't available to this window"],
  ['tests.missing', "tests.missing isn't available to this window"],
  ['missing.length', "missing.length isn't available to this window"],
  ['tests.constructor', "tests.constructor isn't available to this window"],
  ['tests.breaks', 'broken'],
  ['tests.length', 'expected string'],
])('%s is refused', async (path, message) => {
  // The input 5 matters to `tests.length` alone, which wants a string.
  await expect(answer('main', path, 5)).rejects.toThrow(message);
});

test('a page of no known window is refused', async () => {
  await expect(answer(undefined, 'tests.nothing', undefined)).rejects.toThrow(
    "tests.nothing isn't available to this window",
  );
});

test('a page writes whole valid records, and every window hears of each', async () => {
  const shell = createShellTest();
  await shell.start();
  const settings = await shell.store('settings');
  const write = (value: object) => shell.page().call('app.setStore', { name: 'settings', value });

  // One field out of range has the whole record refused, and the store stays as it was.
  await expect(write({ ...settings, sensitivity: 5 })).rejects.toThrow();
  expect(await shell.store('settings')).toEqual(settings);

  // The unknown key `unheardOf` doesn't fail the write; it is dropped, as the push below shows.
  await write({ ...settings, theme: 'dark', unheardOf: 1 });
  expect(shell.page().pushes.at(-1)).toEqual(['store', 'settings', { ...settings, theme: 'dark' }]);

  // Also of one that changes nothing.
  await shell.page().call('shell.opened', '/another');
  // The kept link isn't `/another`, so the handler writes the same link back, and the push comes
  // all the same.
  expect(shell.page().pushes.at(-1)).toEqual(['store', 'shell', await shell.store('shell')]);
});

test('a picked screen wins over the close of its menu', async () => {
  const shell = createShellTest();
  await shell.start();
  const pick = () => shell.page().call('app.pickScreen');
  expect(await pick()).toEqual({ ok: true, value: { status: 'denied' } });

  shell.desktop.sources = [{ id: 's1', name: 'Entire screen' }];
  // Not awaited yet, as it settles only after the choice made below.
  const picked = pick();
  await expect.poll(() => shell.desktop.popup).toBeDefined();
  shell.desktop.popup?.choose('Entire screen');
  // `closed` runs after a choice too, so time moves on to let the close take effect before the
  // result is read.
  await shell.time.advance(200);
  expect(await picked).toEqual({
    ok: true,
    value: { status: 'picked', id: 's1', name: 'Entire screen' },
  });

  const cancelled = pick();
  await expect.poll(() => shell.desktop.popup).toBeDefined();
  // The same steps without a choice: now the close alone decides.
  shell.desktop.popup?.close();
  await shell.time.advance(200);
  expect(await cancelled).toEqual({ ok: true, value: { status: 'cancelled' } });
});

test('where a Mac shows the screen to nobody, there is none to pick', async () => {
  const { start, page, desktop } = createShellTest({ system: 'mac' });
  await start();
  // A source is on offer, so only the denied access can explain the answer.
  desktop.access = 'denied';
  desktop.sources = [{ id: 's1', name: 'Entire screen' }];
  const answer = await page().call('app.pickScreen');
  expect(answer).toEqual({ ok: true, value: { status: 'denied' } });
});
