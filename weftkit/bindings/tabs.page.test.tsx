/*
 * Runs the tabs in a real browser and checks what a person would meet: which tab is selected,
 * which panel is shown, where the focus is and what the listener is told. `rooms` builds tabs and
 * panels from a list of names, so a test can mount one list and update to another. `selected`,
 * `shown` and `told` read the outcome. Where a result may settle after the render, the test polls
 * for it before it looks at the listener's calls.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import {
  Tabs,
  TabsIndicator,
  TabsList,
  TabsPanel,
  type TabsProps,
  TabsTab,
} from '#weftkit/bindings/tabs.tsx';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused } from '#weftkit/testing/questions.ts';

type Options = TabsProps & { readonly names: readonly string[]; readonly off?: string };

const rooms = ({ names, off, ...options }: Options) => (
  <Tabs {...options}>
    <TabsList aria-label="Rooms">
      {names.map((name) => (
        <TabsTab key={name} value={name} disabled={name === off}>
          {name}
        </TabsTab>
      ))}
      <TabsIndicator />
    </TabsList>
    {names.map((name) => (
      <TabsPanel key={name} value={name}>
        In {name}
      </TabsPanel>
    ))}
  </Tabs>
);

const tab = (name: string) => page.getByRole('tab', { name, exact: true });
/**
 * `element()` throws unless exactly one element matches, so reading the text also proves that a
 * single tab is selected.
 */
const selected = () => page.getByRole('tab', { selected: true }).element().textContent;
const shown = () => page.getByRole('tabpanel').element().textContent;
/**
 * Keeps the value and reason of each call in order, so one comparison catches a missing, repeated
 * or swapped call.
 */
const told = (listener: ReturnType<typeof vi.fn>) =>
  listener.mock.calls.map(([value, { reason }]) => [value, reason]);

test('the first tab that can be used is selected from the start, and nobody is told', async () => {
  const onValueChange = vi.fn();
  mount(rooms({ names: ['Attic', 'Hall', 'Garden'], off: 'Attic', onValueChange }));
  expect(selected()).toBe('Hall');
  expect(shown()).toBe('In Hall');
  // The attribute appears once the panel's key is among the state's `panels`, which may be after
  // the first render, hence the wait.
  await expect.element(tab('Hall')).toHaveAttribute('aria-controls');
  expect(onValueChange).not.toHaveBeenCalled();
});

test.each([
  { name: 'waits for its tab', picks: undefined, expected: 'Garden' },
  { name: 'leaves it to a quicker person', picks: 'Hall', expected: 'Hall' },
  { name: 'also where they picked what stood in', picks: 'Attic', expected: 'Attic' },
])('a default $name', async ({ picks, expected }) => {
  const onValueChange = vi.fn();
  const options = { defaultValue: 'Garden', onValueChange };
  const { update } = mount(rooms({ names: ['Attic', 'Hall'], ...options }));
  await expect.poll(selected).toBe('Attic');
  // In the last case Attic is already selected, but only in place of the missing Garden. Pressing
  // it makes it a choice, which Garden must not override later.
  if (picks) await press(tab(picks));
  // Forgets the calls up to here, so the final check is about the update alone.
  onValueChange.mockClear();
  update(rooms({ names: ['Attic', 'Hall', 'Garden'], ...options }));
  await expect.poll(selected).toBe(expected);
  expect(onValueChange).not.toHaveBeenCalled();
});

test('when the selected tab goes, the first one takes its place, unless the owner decides', async () => {
  const onValueChange = vi.fn();
  const options = { defaultValue: 'Garden', onValueChange };
  const { update } = mount(rooms({ names: ['Attic', 'Garden'], ...options }));
  await expect.element(tab('Garden')).toHaveAttribute('aria-selected', 'true');
  update(rooms({ names: ['Attic'], ...options }));
  await expect.poll(selected).toBe('Attic');
  expect(told(onValueChange)).toEqual([['Attic', 'item-removed']]);

  // With a `value` from outside, the loss of Shed must neither select Cellar nor tell anyone. The
  // listener is the one from above, so its single call is still the one for Attic.
  const held = mount(rooms({ names: ['Cellar', 'Shed'], value: 'Shed', onValueChange }));
  held.update(rooms({ names: ['Cellar'], value: 'Shed', onValueChange }));
  await expect.poll(() => tab('Cellar').element().ariaSelected).toBe('false');
  expect(onValueChange).toHaveBeenCalledOnce();
});

test.each(['ltr', 'rtl'])(
  'of 40 tabs in a narrow row, the selected one is in sight: %s',
  async (dir) => {
    const names = Array.from({ length: 40 }, (_, index) => `Room ${index}`);
    const { container } = mount(
      <div dir={dir}>
        <style>{'[role=tablist] { display: flex; width: 300px; overflow: auto }'}</style>
        {rooms({ names, defaultValue: 'Room 25' })}
      </div>,
    );
    const list = find(container, '[role=tablist]');
    const isInSight = () => {
      const box = find(list, '[aria-selected=true]').getBoundingClientRect();
      const around = list.getBoundingClientRect();
      // One pixel of slack on each side allows for fractional box edges.
      return [box.left >= around.left - 1, box.right <= around.right + 1];
    };
    await expect.poll(isInSight).toEqual([true, true]);
    expect(selected()).toBe('Room 25');
    // Plain focusing would let the browser scroll the tab into view by itself, and the key presses
    // would then start from another place.
    find(list, '[aria-selected=true]').focus({ preventScroll: true });
    // End goes to Room 39 and Home to Room 0. The arrow that points backwards in this direction
    // then wraps round to Room 39, which the last line expects.
    for (const key of ['End', 'Home', dir === 'ltr' ? 'ArrowLeft' : 'ArrowRight']) {
      await pressKeys(key);
      expect(isInSight()).toEqual([true, true]);
    }
    expect(selected()).toBe('Room 39');
  },
);

test('what the search of the browser finds in a hidden panel selects its tab', async () => {
  const onValueChange = vi.fn();
  mount(
    <Tabs hiddenUntilFound onValueChange={onValueChange}>
      <TabsList>
        <TabsTab value="a">A</TabsTab>
        <TabsTab value="b">B</TabsTab>
      </TabsList>
      <TabsPanel value="a">Here</TabsPanel>
      <TabsPanel value="b">
        <p id="treasure">Treasure</p>
      </TabsPanel>
    </Tabs>,
  );
  await expect.poll(() => find(document, '#treasure').parentElement?.hidden).toBe('until-found');
  // Going to a fragment inside `hidden="until-found"` content reveals it just as find-in-page
  // does, and a script can trigger it.
  location.hash = '#treasure';
  await expect.poll(selected).toBe('B');
  expect(find(document, '#treasure')).toBeVisible();
  expect(told(onValueChange)).toEqual([['b', 'find-in-page']]);
  // Takes the fragment off the address again, so that it doesn't carry over into what runs next on
  // this page.
  history.replaceState(undefined, '', location.pathname + location.search);
});

test('links are tabs as well, and may still open elsewhere', async () => {
  const onValueChange = vi.fn();
  const followed: string[] = [];
  const { container } = mount(
    <Tabs onValueChange={onValueChange}>
      <TabsList>
        {['one', 'two', 'three'].map((name) => (
          <TabsTab key={name} value={name} render={<a href={`#${name}`}>{name}</a>} />
        ))}
      </TabsList>
    </Tabs>,
  );
  // The test's own page is to stay.
  container.addEventListener('click', (event) => {
    followed.push((event.target as HTMLElement).textContent);
    event.preventDefault();
  });
  await press(tab('one'));
  await pressKeys('ArrowRight', 'Space');
  // Pressing the first tab tells nobody, since it was selected from the start. Space on the tab
  // just reached by the arrow adds no second call either.
  expect(told(onValueChange)).toEqual([['two', 'list-navigation']]);
  expect(focused()?.textContent).toBe('two');
  // A press with Control is left to the browser, as for opening a new browser tab: the click gets
  // through, but the selection stays on two.
  await press(tab('three'), { keys: ['Control'] });
  expect(selected()).toBe('two');
  expect(followed).toEqual(['one', 'two', 'two', 'three']);
});

test('a panel that is left stays until its exit is over', async () => {
  mount(
    <>
      <style>
        {'[role=tabpanel] { transition: opacity 60s } [data-ending-style] { opacity: 0 }'}
      </style>
      {rooms({ names: ['Attic', 'Hall'] })}
    </>,
  );
  await press(tab('Hall'));
  const left = find(document, '[role=tabpanel][data-ending-style]');
  expect(left.textContent).toBe('In Attic');
  await expect.poll(() => left.getAnimations()).toHaveLength(1);
  // Ends the 60-second transition at once. Its length only makes sure that the leaving panel can
  // be caught before it goes.
  for (const animation of left.getAnimations()) animation.finish();
  await expect.poll(() => document.querySelectorAll('[role=tabpanel]').length).toBe(1);
  expect(shown()).toBe('In Hall');
});
