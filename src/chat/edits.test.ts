import { expect, test } from 'vitest';
import { createEdits } from '#src/chat/edits.ts';

/** Edits whose settling the test decides. */
function startEdits() {
  const tasks: (() => void)[] = [];
  const edits = createEdits((task) => tasks.push(task));
  const settle = () => {
    for (const task of tasks.splice(0)) task();
  };
  return { edits, settle };
}

test('a saved name covers the old one until the lists have caught up', async () => {
  const { edits, settle } = startEdits();
  const saved = edits.save('c1', { name: 'news' }, async () => 'answer');
  expect(edits.of('c1')).toEqual({ name: 'news' });
  expect(await saved).toBe('answer');
  expect(edits.of('c1')).toEqual({ name: 'news' });

  settle();
  expect(edits.of('c1')).toBeUndefined();
});

test('a later save takes over what covers, and its failure takes everything back', async () => {
  const { edits, settle } = startEdits();
  await edits.save('c1', { name: 'news' }, async () => {});
  const refused = edits.save('c1', { topic: 'All of it' }, async () => {
    throw new Error('No');
  });
  settle();
  expect(edits.of('c1')).toEqual({ name: 'news', topic: 'All of it' });

  await expect(refused).rejects.toThrow('No');
  expect(edits.of('c1')).toBeUndefined();
});
