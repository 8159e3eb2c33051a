/*
 * Checks on real repositories that `keepOnly` shrinks a copy's own objects, while what the kept
 * commit needs stays readable.
 */
import { randomBytes } from 'node:crypto';
import { expect, test } from 'vitest';
import { openObjects } from '#backend/local/github/read-repository.ts';
import { newClone, newFolder } from '#backend/local/github/testing.ts';

test('a copy gives back the room of what no state of it needs', async () => {
  const lender = newClone(newFolder());
  lender.write({ 'a.txt': 'a\n' });
  const objects = await openObjects(newFolder(), `${lender.folder}/.git`);
  // Random bytes hardly compress, so each commit adds about 1,000,000 bytes to `size()`.
  const make = (name: string) =>
    objects.commit({
      ...{ parents: [lender.git('rev-parse', 'HEAD')], author: 'Ann', message: name, at: 0 },
      edits: [{ path: name, bytes: randomBytes(1_000_000) }],
    });
  const [first, second] = [await make('first'), await make('second')];
  expect(await objects.size()).toBeGreaterThan(2_000_000);
  await objects.keepOnly([second]);
  expect(await objects.size()).toBeLessThan(1_100_000);
  // `a.txt` comes from the lender's commit, the parent of `second`; its 2 bytes are the letter and
  // the line break.
  const left = await objects.read([`${first}:first`, `${second}:second`, `${second}:a.txt`]);
  expect(left.map((file) => file?.bytes.length)).toEqual([undefined, 1_000_000, 2]);
});
