/*
 * Checks the order of releases, what a failure does to the others, and what happens to latecomers.
 */
import { expect, test } from 'vitest';
import { createReleases } from '#common/releases.ts';

test('releases run once, newest first, and all of them when one throws', () => {
  const ran: string[] = [];
  const releases = createReleases();
  releases.add(() => ran.push('first'));
  releases.add(() => {
    ran.push('second');
    throw new Error('stuck');
  });
  releases.add(() => ran.push('third'));

  // Handed over without its object, which works because release keeps its state in a closure and
  // not in `this`.
  expect(releases.release).toThrow('stuck');
  releases.release();

  expect(ran).toEqual(['third', 'second', 'first']);
});

test('what is added after the release is released at once', () => {
  const releases = createReleases();
  releases.release();
  let ran = 0;

  releases.add(() => ran++);
  releases.release();

  expect(ran).toBe(1);
});
