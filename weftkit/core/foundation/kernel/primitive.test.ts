/*
 * Exercises primitives from definition to destruction through small ones made on the spot. Most
 * tests share one whose state follows a `value` option and whose operation asks for changes, so
 * they can check who decides on a change and which source it carries. The others cover waking,
 * keeping and releasing, controllers, the life of parts, and the schema. Calls run in a deliberate
 * order, since what is expected often depends on what was kept, released or set just before.
 */
import { expect, test } from 'vitest';
import { createChange } from '#weftkit/core/foundation/kernel/change.ts';
import { createController } from '#weftkit/core/foundation/kernel/controller.ts';
import type { ChangeDetails, InputSource } from '#weftkit/core/foundation/kernel/details.ts';
import { withSource } from '#weftkit/core/foundation/kernel/details.ts';
import { keep, release, whenKept } from '#weftkit/core/foundation/kernel/lifecycle.ts';
import { definePrimitive, schemaOf } from '#weftkit/core/foundation/kernel/primitive.ts';
import { watchers } from '#weftkit/core/foundation/kernel/watchers.ts';

const choice = definePrimitive({
  name: 'choice',
  options: { value: 'string', onValueChange: 'callback', lazy: 'boolean', controller: 'value' },
  state: () => ({ value: 'a' }),
  // An absent value must bring no key at all: spread over the state, `{ value: undefined }` would
  // wipe out the 'a' that it starts with.
  sync: ({ value }) => (value === undefined ? {} : { value }),
  asleep: ({ lazy }) => lazy === true,
  api(context) {
    const change = createChange(context);
    return {
      choose: (value: string, reason = 'imperative') => change('value', value, { reason }),
    };
  },
  slots: (slot) => ({ item: slot({ props: { value: 'key' } }) }),
});

type Change = (value: string, details: ChangeDetails) => void;

test.each<{ name: string; onValueChange: Change; went: boolean; value: string }>([
  { name: 'goes ahead', onValueChange: () => {}, went: true, value: 'b' },
  {
    name: 'stays away when cancelled',
    onValueChange: (_, details) => details.cancel(),
    went: false,
    value: 'a',
  },
])('a change $name', ({ onValueChange, went, value }) => {
  const { api, get } = choice({ id: 'c', onValueChange });
  expect(api.choose('b')).toBe(went);
  expect(get().value).toBe(value);
  // Asking for the value that is already there is no change, so it reports false.
  expect(api.choose(value)).toBe(false);
});

test('an owner who asks for another value while hearing of one gets theirs', () => {
  const { api, get } = choice({
    id: 'c',
    onValueChange: (value) => {
      // This runs inside the first choose, before it returns; the value asked for last has to
      // survive the outer call.
      if (value === 'b') api.choose('c');
    },
  });
  api.choose('b');
  expect(get().value).toBe('c');
});

test('a value that its owner holds changes when they say so, still as the doing of who asked', () => {
  const sources: (InputSource | undefined)[] = [];
  const instance = choice({ id: 'c', value: 'a' });
  // The hook is shared by all instances, so it is deleted right after use, or later tests would
  // report here too.
  watchers.change = (_id, _key, _value, details) => sources.push(details.source);
  withSource('touch', () => expect(instance.api.choose('b', 'press')).toBe(true));
  delete watchers.change;
  // The options hold the value at 'a', so a request that went ahead still leaves the state alone.
  expect(instance.get().value).toBe('a');

  // Asks for 'c' at the moment 'b' lands. No withSource surrounds this call, so 'touch' can only
  // come from the request that led to 'b'.
  instance.subscribe(() => {
    instance.api.choose('c', 'follow-up');
  });
  instance.setOptions({
    value: 'b',
    onValueChange: (_, details) => {
      sources.push(details.source);
    },
  });
  // 'c' was only asked for; the options still say 'b'.
  expect(instance.get().value).toBe('b');
  expect(sources).toEqual(['touch', 'touch']);
});

test('what an agent does counts as its own, whatever the reason', () => {
  const heard: string[] = [];
  const { api } = choice({ id: 'c', onValueChange: (_, { source }) => heard.push(source) });
  api.choose('b');
  withSource('agent', () => api.choose('c'));
  expect(heard).toEqual(['programmatic', 'agent']);
});

test('a sleeping instance wakes when somebody needs its operations', () => {
  let built = 0;
  const lazy = definePrimitive({
    name: 'lazy',
    options: { eager: 'boolean' },
    asleep: ({ eager }) => !eager,
    api: () => ({ count: ++built }),
  });
  const instance = lazy({ id: 'l' });
  // Still without `eager`, so the new options leave it asleep.
  instance.setOptions({});
  expect(built).toBe(0);
  instance.setOptions({ eager: true });
  // `built` is read before `api`, so the first 1 shows that setOptions woke the instance, and the
  // second that reading `api` didn't build again.
  expect([built, instance.api.count]).toEqual([1, 1]);
});

test('what an instance starts runs while it is kept, with the instances that it made', () => {
  const log: string[] = [];
  const inner = definePrimitive({
    name: 'inner',
    api() {
      whenKept(() => {
        log.push('inner on');
        return () => log.push('inner off');
      });
      return {};
    },
  });
  const outer = definePrimitive({
    name: 'outer',
    api(context) {
      // Made while the outer operations are built, so it is kept and released along with the outer
      // instance, though nobody here holds it.
      inner({ id: 'i' });
      context.onDestroy(() => log.push('gone'));
      return {};
    },
  });
  const instance = outer({ id: 'o' });
  keep(instance);
  // Keeping twice counts once: the single release below is enough to log 'inner off'.
  keep(instance);
  release(instance);
  keep(instance);
  instance.destroy();
  // A second destroy adds nothing, so 'gone' is logged once.
  instance.destroy();
  expect(log).toEqual(['inner on', 'inner off', 'inner on', 'inner off', 'gone']);
});

test('a controller reaches the component that it was given to last', () => {
  const first = createController<ReturnType<typeof choice>['api']>();
  const second = createController<ReturnType<typeof choice>['api']>();
  const instance = choice({ id: 'c', controller: first });
  // Connected only while the instance is kept; until then a call gives undefined.
  expect(first.choose('b')).toBeUndefined();
  keep(instance);
  expect([first.choose('b'), Object.keys(first)]).toEqual([true, ['choose']]);

  instance.setOptions({ controller: second });
  expect([first.choose('c'), second.choose('c')]).toEqual([undefined, true]);
  release(instance);
  expect(second.choose('d')).toBeUndefined();
});

test('values with the same text are the same part, and one that nobody shows goes', async () => {
  const instance = choice({ id: 'c' });
  expect(instance.part('item', { value: 1 })).toBe(instance.part('item', { value: '1' }));
  const provisional = instance.part('item', { value: '2' }, true);
  expect(instance.part('item', { value: '2' }, true)).toBe(provisional);
  // The sweep was queued when the part was made, so it runs before this await goes on.
  await Promise.resolve();
  expect(instance.part('item', { value: '2' }, true)).not.toBe(provisional);
});

test('a schema tells every option and every prop', () => {
  // `debug` comes from schemaOf, not from the definition.
  expect(schemaOf(choice)).toEqual({
    options: {
      debug: 'boolean',
      value: 'string',
      onValueChange: 'callback',
      lazy: 'boolean',
      controller: 'value',
    },
    slots: { item: { value: 'key' } },
  });
});
