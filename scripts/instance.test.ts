/*
 * Checks on real sockets that one start at a time holds a place and that the others' words reach
 * it. Each test claims a place in a temporary folder of its own, then lets further starts or a raw
 * connection come to it. Releases are called so that no server outlives its test.
 */
import { mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { claim, handOver, placeIn } from '#scripts/instance.mjs';

/**
 * The inner folder is left for `placeIn` to create, and goes with its parent when the test
 * finishes.
 */
function testPlace(folderName = 'data') {
  const folder = mkdtempSync(join(tmpdir(), 'plenora-instance-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return placeIn(join(folder, folderName), 'instance');
}

test.each([
  { name: 'a usual folder', folder: 'data' },
  { name: 'a folder with a long name', folder: 'x'.repeat(150) },
])('the second start in $name hands its words to the first', async ({ folder }) => {
  // With 150 letters the path exceeds the 100 that an address may have, so on Linux it goes
  // through `/proc/self/fd`.
  const place = testPlace(folder);
  const heard: (readonly string[])[] = [];
  const release = await claim(place, [], (words) => heard.push(words));

  const second = await claim(place, ['plenora://channels/x'], () => {});

  expect(second).toBeUndefined();
  // No waiting is needed: the holder calls `hear` in the same step in which it answers, before the
  // second claim can resolve.
  expect(heard).toEqual([['plenora://channels/x']]);

  release?.();
  const third = await claim(place, [], () => {});
  expect(third).toBeTypeOf('function');
  third?.();
});

test('one start alone takes over from an instance that ended without cleaning up', async () => {
  const place = testPlace();
  // A socket file that nobody listens on any more looks like this to whoever wants its place.
  writeFileSync(place, '');
  // A time of 0 tells this file from a socket file made next, even if that gets the same inode
  // number.
  utimesSync(place, 0, 0);

  const claims = await Promise.all(Array.from({ length: 8 }, () => claim(place, [], () => {})));

  expect(claims.filter(Boolean)).toHaveLength(1);
  for (const release of claims) release?.();
});

test('words that were cut off are dropped', async () => {
  const place = testPlace();
  const heard: unknown[] = [];
  const release = await claim(place, [], (words) => heard.push(words));
  onTestFinished(() => release?.());

  await new Promise<void>((resolve) => {
    // This isn't complete JSON, so the holder answers but never calls `hear`.
    const socket = connect(place, () => socket.end('["plen'));
    // Without `resume` the answer would stay unread, and `close` would not come.
    socket.resume().on('close', () => resolve());
  });

  expect(await handOver(place, ['whole'])).toBe(true);
  expect(heard).toEqual([['whole']]);
});
