/*
 * Checks how primitives live inside React: when they see each other's state, when they wake, and
 * what survives being hidden. Small primitives defined here record what happens to them, in
 * `shown` for renders and in `log` for waking and binding. Both arrays outlast a test. The
 * sleeping test empties `log` with each `splice(0)` and expects it empty at its start, so it has
 * to run before the other test that mounts a `Tip`.
 */
import { Activity, useState } from 'react';
import { flushSync } from 'react-dom';
import { expect, test } from 'vitest';
import { createParts } from '#weftkit/bindings/create-parts.tsx';
import { reading } from '#weftkit/bindings/preview.ts';
import { useHandle } from '#weftkit/bindings/scope.tsx';
import { usePrimitive } from '#weftkit/bindings/use-primitive.ts';
import { createController } from '#weftkit/core/foundation/kernel/controller.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import { Counter, counter } from '#weftkit/testing/counter.ts';
import { hover, press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find, placeHtml } from '#weftkit/testing/place.ts';

/** Shows twice what another component holds. */
const double = definePrimitive({
  name: 'double',
  options: { source: typed<() => number>('value') },
  state: () => ({ value: 0 }),
  // The state is worked out from the option alone: a source that gives 2 makes 4, and no source
  // makes 0.
  sync: ({ source = () => 0 }) => ({ value: source() * 2 }),
});

const shown: string[] = [];

function Double({ expected }: { expected: number }) {
  const outer = useHandle(counter);
  // The mark lets the preview of `double` see the counter as the current render makes it.
  // Unmarked, the function would read the live instance, and the render with value 2 would record
  // "4 as 2".
  const source = reading(outer, () => outer.instance.get().value);
  const { state } = usePrimitive(double, { source });
  // Records every render, so a stale value and a second render to correct it would both show.
  shown.push(`${expected} as ${state.value}`);
  return state.value;
}

function Doubled() {
  const [value, setValue] = useState(1);
  return (
    <Counter.Root value={value} onValueChange={setValue}>
      <Counter.Step />
      <Double expected={value * 2} />
    </Counter.Root>
  );
}

test('a component that reads another one is never a render behind it', async () => {
  const { container } = mount(<Doubled />);
  await press(find(container, 'button'));
  // Value 1 doubles to 2, and the press makes it 2, which doubles to 4. Exactly two entries mean
  // that no render was needed to catch up.
  expect(shown).toEqual(['2 as 2', '4 as 4']);
});

const log: string[] = [];

const tip = definePrimitive({
  name: 'tip',
  options: { controller: 'value' },
  // Without a controller nobody outside can call the api, so the component may sleep until an
  // event needs it.
  asleep: ({ controller }) => !controller,
  state: () => ({ open: false }),
  api: ({ store }) => {
    // The api is made on waking, which is why this entry tells when that happens.
    log.push('awake');
    return { setOpen: (open: boolean) => store.set({ open }) };
  },
  slots: (slot) => ({
    trigger: slot({
      attrs: ({ open }) => ({ 'aria-expanded': String(open), 'data-open': open ? '' : undefined }),
      direct: ['aria-expanded'],
      state: () => ({}),
      on: { pointerenter: (_event, { api }) => api.setOpen(true) },
      // Stays bound after waking too: the test finds both cleanups at unmount, this one first.
      asleep: () => {
        log.push('bound asleep');
        return () => log.push('unbound asleep');
      },
      bind: () => {
        log.push('bound');
        return () => log.push('unbound');
      },
    }),
  }),
});

const Tip = createParts(tip, { trigger: 'span' });

const popup = definePrimitive({
  name: 'popup',
  options: { controller: 'value' },
  state: () => ({ open: true, uses: 0 }),
  api: ({ store }) => ({
    // Counts the closings, so that a state made anew can be told from one that was kept.
    close: () => store.set({ open: false, uses: store.get().uses + 1 }),
  }),
  slots: (slot) => ({
    content: slot({ present: ({ open }) => open }),
    trigger: slot({ state: ({ uses }) => ({ uses }) }),
  }),
});

const Popup = createParts(popup, { content: 'p', trigger: 'button' });

test('a hidden component keeps its state while any of its elements is in the page', async () => {
  const controller = createController<ReturnType<typeof popup>['api']>();
  const page = (mode: 'visible' | 'hidden') => (
    <Activity mode={mode}>
      <Popup.Root controller={controller}>
        <Popup.Content />
        <Popup.Trigger>{({ uses }) => uses}</Popup.Trigger>
      </Popup.Root>
    </Activity>
  );
  const { container, update } = mount(page('visible'));
  flushSync(() => controller.close());
  update(page('hidden'));
  // A hidden component takes its methods off the controller, and puts them back when shown.
  await expect.poll(() => Object.keys(controller)).toEqual([]);
  update(page('visible'));
  await expect.poll(() => Object.keys(controller)).toEqual(['close']);
  flushSync(() => controller.close());
  // One closing before hiding and one after make 2; a state that had been lost would give 1.
  expect(find(container, 'button').textContent).toBe('2');
});

test('a component that sleeps wakes with the first event that it hears', async () => {
  const away = find(placeHtml('<p>Away</p>'), 'p');
  // Moves the pointer away first, so that the trigger doesn't appear under it and wake at once.
  await hover(away);
  const { container, unmount } = mount(
    <Tip.Root>
      <Tip.Trigger>Help</Tip.Trigger>
    </Tip.Root>,
  );
  expect(log.splice(0)).toEqual(['bound asleep']);
  await hover(find(container, 'span'));
  await expect.poll(() => log.splice(0)).toEqual(['awake', 'bound']);
  // The event that wakes the component isn't lost: it also opens it.
  expect(find(container, 'span').ariaExpanded).toBe('true');
  unmount();
  await hover(away);
  expect(log.splice(0)).toEqual(['unbound asleep', 'unbound']);
});

test('a component that its owner controls never sleeps', () => {
  const controller = createController<ReturnType<typeof tip>['api']>();
  const { container } = mount(
    <Tip.Root controller={controller}>
      <Tip.Trigger />
    </Tip.Root>,
  );
  // Called straight after mounting, with no event before it, so the api has to be there already.
  flushSync(() => controller.setOpen(true));
  expect(find(container, 'span').ariaExpanded).toBe('true');
});
