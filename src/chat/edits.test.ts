/*
 * Checks how long a saved edit covers the backend's values, with a fake clock in place of the
 * five-second wait.
 */
import { expect, test } from 'vitest';
import { createFakeClock } from '#realtime/testing/fake-clock.ts';
import { createEdits } from '#src/chat/edits.ts';

test('a saved name covers the old one until the lists have caught up', async () => {
  const clock = createFakeClock();
  const edits = createEdits(clock);
  const saved = edits.save('c1', { name: 'news' }, async () => 'answer');
  expect(edits.of('c1')).toEqual({ name: 'news' });
  expect(await saved).toBe('answer');
  expect(edits.of('c1')).toEqual({ name: 'news' });

  await clock.pass(5_000);
  expect(edits.of('c1')).toBeUndefined();
});

test('a later save takes over what covers, and its failure takes everything back', async () => {
  const clock = createFakeClock();
  const edits = createEdits(clock);
  await edits.save('c1', { name: 'news' }, async () => {});
  let refuse = (_: Error) => {};
  const answer = new Promise<void>((_, reject) => {
    refuse = reject;
  });
  const refused = edits.save('c1', { topic: 'All of it' }, () => answer);
  // The first save's timer fires here with turn 1, but the second save has set the entry to turn
  // 2, so nothing is removed.
  await clock.pass(5_000);
  expect(edits.of('c1')).toEqual({ name: 'news', topic: 'All of it' });

  refuse(new Error('No'));
  await expect(refused).rejects.toThrow('No');
  // Both edits were merged into one entry, so the failed topic takes the saved name with it.
  expect(edits.of('c1')).toBeUndefined();
});
