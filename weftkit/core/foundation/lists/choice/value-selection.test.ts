/*
 * Drives a listbox through its internal selection and store to pin how chosen values are shaped,
 * restored, compared and labelled. The list and the tests share one engine, so a test decides when
 * an option becomes known, before or after a restore. The last table needs no list and calls the
 * label formatter directly.
 */
import { expect, test } from 'vitest';
import { listbox } from '#weftkit/core/components/listbox/listbox.ts';
import { formatLabels } from '#weftkit/core/foundation/lists/choice/format-labels.ts';

type User = { id: string; name: string };
const ana: User = { id: 'u1', name: 'Ana' };
const ben: User = { id: 'u2', name: 'Ben' };

function createList(options: Omit<Parameters<typeof listbox>[0], 'id'>) {
  const list = listbox({ ...options, id: 'list' });
  const { listbox: engine, selection, store } = list.api.internal;
  /** An option becomes known, as when it's rendered. */
  const arrive = (user: User) => {
    engine.remember(user.id, user.name, user);
    // A waiting restore looks again when the store changes, so the option has to be remembered
    // first or that look would still miss it.
    store.set({ mounts: store.get().mounts + 1 });
  };
  const value = () => list.get().value;
  return { list, selection, arrive, value };
}

test('a value changes its shape with how many can be chosen', () => {
  const { list, value } = createList({ defaultValue: 'x' });
  list.setOptions({ multiple: true });
  expect([value(), list.get().initial]).toEqual([['x'], ['x']]);
  list.setOptions({ multiple: false });
  expect([value(), list.get().initial]).toEqual(['x', 'x']);
  // A value given together with the switch is kept as it is; only the initial one is reshaped
  // then.
  list.setOptions({ multiple: true, value: ['y', 'z'] });
  expect(value()).toEqual(['y', 'z']);

  const empty = createList({});
  empty.list.setOptions({ multiple: true });
  expect(empty.value()).toEqual([]);
});

test('saved keys become values as their options arrive', () => {
  const { list, selection, arrive, value } = createList({
    multiple: true,
    // They would fail on what is only a key.
    itemToLabel: (user: User) => user.name.toUpperCase(),
    itemToValue: (user: User) => user.id.trim(),
    isItemEqualToValue: (item: User, chosen: User) => item.id.trim() === chosen.id.trim(),
  });
  arrive(ben);
  list.api.internal.restore('["u1","u2"]');
  // Ben was known before the restore and is filled in at once, while place 0 holds the bare key
  // until Ana arrives.
  expect(value()).toEqual(['u1', ben]);
  expect(selection.keys()).toEqual(['u1', 'u2']);
  expect(selection.labels()).toEqual(['u1', 'BEN']);
  // The search passes the waiting 'u1' first, which is compared by key; the owner's comparison
  // would throw on a string without an id.
  expect(selection.isSelected('u2', ben)).toBe(true);

  arrive(ana);
  expect(value()).toEqual([ana, ben]);
  expect(selection.labels()).toEqual(['ANA', 'BEN']);
});

// A single list takes the first key, or null when there is none. Text that isn't JSON and JSON
// that isn't an array both count as no keys.
test.each([
  { saved: '["u1","u2"]', multiple: false, value: 'u1' },
  { saved: '[]', multiple: false, value: null },
  { saved: 'u1', multiple: true, value: [] },
  { saved: '{"0":"u1"}', multiple: true, value: [] },
])('restoring $saved gives $value', ({ saved, multiple, value }) => {
  const { list, value: restored } = createList({ multiple });
  list.api.internal.restore(saved);
  expect(restored()).toEqual(value);
});

test('whoever chooses meanwhile has the last word', () => {
  const { list, arrive, value } = createList({ defaultValue: 'x' });
  list.api.internal.restore('["u1"]');
  list.api.setValue('u9');
  // The value no longer equals the restored one, so the late option must not overwrite it.
  arrive(ana);
  expect(value()).toBe('u9');
});

test('an owner tells which values are the same', () => {
  const { selection } = createList({
    multiple: true,
    defaultValue: [ana, ben],
    isItemEqualToValue: (item: User, chosen: User) => item.name === chosen.name,
  });
  // Same name under another key: a comparison by key would miss it and add a second Ana.
  const renewed = { ...ana, id: 'u7' };
  expect(selection.isSelected('u7', renewed)).toBe(true);
  expect(selection.toggled('u7', renewed)).toEqual([ben]);
  expect(selection.toggled('u8', { id: 'u8', name: 'Cleo' })).toHaveLength(3);
  expect(selection.without('u1')).toEqual([ben]);
});

test('labels are learned for what is chosen and not rendered', async () => {
  const { list, selection } = createList({ multiple: true, defaultValue: ['a', 'b'] });
  expect(selection.labels()).toEqual(['a', 'b']);
  expect(selection.needsItems(false)).toBe(true);
  const asked: string[][] = [];
  const learn = (label: string) =>
    selection.learn(function* (keys) {
      asked.push([...keys]);
      yield ['a', label];
    });
  // The second call brings the label already known, so the version stays and nothing counts as
  // new.
  expect([learn('Apple'), learn('Apple')]).toEqual([true, false]);
  expect(selection.labels()).toEqual(['Apple', 'b']);
  expect(selection.labels()).toBe(selection.labels());
  // The first labels learned don't touch the state; only later ones are queued, which is why the
  // test awaits before looking again.
  expect(list.get().labels).toBe(0);
  learn('Apples');
  await Promise.resolve();
  expect(list.get().labels).toBeGreaterThan(0);
  expect(asked[0]).toEqual(['a', 'b']);
});

const five = ['A', 'B', 'C', 'D', 'E'];
// Without a limit the labels are merely joined by commas. A limit of 5 cuts nothing, yet the list
// formatter adds its "and". With a limit of 1, 5 - 1 leaves 4 for the owner's words, and only then
// does 'de' apply.
test.each([
  { how: {}, text: 'A, B, C, D, E' },
  { how: { maxLabels: 2 }, text: 'A, B, and 3 more' },
  { how: { maxLabels: 5 }, text: 'A, B, C, D, and E' },
  {
    how: { maxLabels: 1, getMoreLabel: (more: number) => `${more} weitere` },
    text: 'A und 4 weitere',
  },
])('labels read "$text"', ({ how, text }) => {
  expect(formatLabels(five, how, 'de')).toBe(text);
});
