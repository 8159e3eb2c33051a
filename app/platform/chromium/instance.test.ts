/*
 * Claims real folders under the system's temporary directory, with both instances in one process.
 * The tests cover a second start that hands over its command line, a leftover file at the address,
 * and a message that breaks off.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { claimInstance } from '#app/platform/chromium/instance.ts';
import { handOver, instanceAddress } from '#scripts/instance.mjs';

function testFolder(name = 'data') {
  const folder = mkdtempSync(join(tmpdir(), 'plenora-instance-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  // The folder itself doesn't exist yet; claiming it creates it.
  return join(folder, name);
}

// A Unix socket path holds only about a hundred bytes, which 150 letters exceed by themselves.
test.each([
  { name: 'a usual folder', folder: 'data' },
  { name: 'a folder with a long name', folder: 'x'.repeat(150) },
])('the second start in $name hands its words to the first', async ({ folder: name }) => {
  const folder = testFolder(name);
  const heard: (readonly string[])[] = [];
  const release = await claimInstance(folder, [], (words) => heard.push(words));

  const second = await claimInstance(folder, ['plenora://channels/x'], () => {});

  expect(second).toBeUndefined();
  expect(heard).toEqual([['plenora://channels/x']]);

  release?.();
  const third = await claimInstance(folder, [], () => {});
  expect(third).toBeTypeOf('function');
  third?.();
});

test('takes over from an instance that ended without cleaning up', async () => {
  const folder = testFolder();
  const first = await claimInstance(folder, [], () => {});
  first?.();
  // A socket file that nobody listens on any more looks like this to whoever wants its place.
  writeFileSync(instanceAddress(folder), '');

  // The file makes listening fail with EADDRINUSE and nobody answers there, so the claim removes
  // it and listens again.
  const next = await claimInstance(folder, [], () => {});

  expect(next).toBeTypeOf('function');
  next?.();
});

test('words that were cut off are dropped', async () => {
  const folder = testFolder();
  const heard: unknown[] = [];
  const release = await claimInstance(folder, [], (words) => heard.push(words));
  onTestFinished(() => release?.());

  await new Promise<void>((resolve) => {
    // The text isn't whole JSON, so parsing yields nothing and the listener isn't called.
    const socket = connect(instanceAddress(folder), () => socket.end('["plen'));
    // Without reading the reply, the socket would not get to its close event.
    socket.resume().on('close', () => resolve());
  });

  expect(await handOver(instanceAddress(folder), ['whole'])).toBe(true);
  expect(heard).toEqual([['whole']]);
});
