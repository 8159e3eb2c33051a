/*
 * Checks what a page observer is told about instances that were in use before it came and after. A
 * small primitive makes changes and commits, `observe` fills the shared `watchers` with handlers
 * that log each call, and the test reads that log. Instances have to be kept to be reported, so
 * each goes through `keep`.
 */
import { expect, onTestFinished, test } from 'vitest';
import { createChange, createCommit } from '#weftkit/core/foundation/kernel/change.ts';
import { keep, release } from '#weftkit/core/foundation/kernel/lifecycle.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import { watchEarlier, watchers } from '#weftkit/core/foundation/kernel/watchers.ts';

const dial = definePrimitive({
  name: 'dial',
  options: { value: 'number', onValueChange: 'callback', onValueCommit: 'callback' },
  state: () => ({ value: 0 }),
  api(context) {
    const change = createChange(context);
    const commit = createCommit(context);
    // This commits while the instance goes, yet the last expectation has only 'remove' for
    // 'early'.
    context.onDestroy(() => commit('value', -1, { reason: 'unmount' }));
    return {
      turn(value: number) {
        // A change that doesn't happen is not committed: the second `turn(3)` and the cancelled
        // `turn(5)` both log nothing.
        if (change('value', value, { reason: 'drag' })) commit('value', value, { reason: 'drag' });
      },
    };
  },
  slots: (slot) => ({ root: slot({}) }),
});

/** As little of a page observer as shows what the kernel tells one. */
function observe() {
  const told: unknown[] = [];
  watchers.add = ({ id }, parts, { name }) => {
    told.push(['add', name, id, parts.size]);
    return () => told.push(['remove', id]);
  };
  watchers.change = (id, key, value, { reason, source }, previous) =>
    told.push(['change', id, key, previous, value, reason, source]);
  watchers.commit = (id, key, value) => told.push(['commit', id, key, value]);
  // Must follow the handlers, since it adds the waiting instances through `watchers.add` and then
  // forgets them.
  watchEarlier();
  onTestFinished(() => {
    // `watchers` is shared by the module, and without `add` later instances wait again.
    for (const name of ['add', 'change', 'commit'] as const) delete watchers[name];
  });
  return told;
}

test('an observer learns of every instance in use, also of earlier ones, and of what they do', () => {
  const early = dial({ id: 'early' });
  const gone = dial({ id: 'gone' });
  early.part('root');
  for (const instance of [early, gone]) keep(instance);
  // Released before anybody watched, so it leaves the waiting set and is never reported.
  release(gone);

  const told = observe();
  expect(told.splice(0)).toEqual([['add', 'dial', 'early', 1]]);

  early.api.turn(3);
  early.api.turn(3);
  expect(told.splice(0)).toEqual([
    ['change', 'early', 'value', 0, 3, 'drag', 'programmatic'],
    ['commit', 'early', 'value', 3],
  ]);

  const late = dial({ id: 'late', onValueChange: (_, details) => details.cancel() });
  keep(late);
  late.api.turn(5);
  early.destroy();
  expect(told).toEqual([
    ['add', 'dial', 'late', 0],
    ['remove', 'early'],
  ]);
});
