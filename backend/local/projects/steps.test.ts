/*
 * Checks how a ticket's text is split into steps, and that a finished step is still recognised
 * after the text was edited, by its unchanged id or through the map from `reworded`.
 */
import { expect, test } from 'vitest';
import { reworded, stepsOf } from '#backend/local/projects/steps.ts';
import type { WorkRecord } from '#backend/local/projects/tables.ts';

/**
 * The cast is enough because `stepsOf` reads only `detail`. Each call passes a new object, so its
 * cache never answers for another text.
 */
const steps = (detail: string) => stepsOf({ detail } as WorkRecord);

test.each([
  ['a list, with the empty point that Enter leaves', 'Soon:\n- Sand *it*\n1. Oil it\n- ', 2],
  ['a list whose last point is only begun', '- [ ] Sand it\n- [ ] \n-', 1],
  ['lines where there is no list', 'Sand it\n\nOil it', 2],
  ['nothing', '', 0],
])('a bot works through %s', (_, detail, count) => {
  expect(steps(detail)).toHaveLength(count);
});

test.each([
  { change: 'a new one above', to: '- Look\n- Sand it\n- Oil it', done: ['Sand it'] },
  { change: 'other words', to: '- Sand it well\n- Oil it', done: ['Sand it well'] },
  { change: 'another order', to: '- Oil it\n- Sand it', done: ['Sand it'] },
  { change: 'something else in its place', to: '- Paint the gate\n- Oil it', done: [] },
])('what is done stays done, with $change', ({ to, done }) => {
  const [before, after] = [steps('- Sand it\n- Oil it'), steps(to)];
  // The map holds only reworded steps; any other keeps its old id, which finds nothing if the step
  // is gone.
  const id = reworded(before, after).get('Sand it') ?? 'Sand it';
  expect(after.filter((step) => step.id === id).map(({ text }) => text)).toEqual(done);
});
