/*
 * Drives a finder in a real browser page and checks where its highlight goes while the query, the
 * options and their owner change. Most tests mount one, use it by pointer and keys, and read the
 * result back from roles and `aria-activedescendant`, as a screen reader would. One works on a
 * finder without any page, to look at the moments before and after its owner answers.
 */
import { run } from 'axe-core';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { ListData } from '#weftkit/core/foundation/lists/engine/list-data.ts';
import { Finder, FinderItems, finder } from '#weftkit/core/foundation/lists/testing/finder.tsx';
import { hover, press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused, heard } from '#weftkit/testing/questions.ts';

const fruits: ListData = ['Apple', 'Apricot', 'Banana', 'Grape', 'Pear'];
const field = () => page.getByRole('combobox');
const shown = () =>
  page
    .getByRole('option')
    .elements()
    .map((option) => option.textContent);
/** The option that a screen reader is led to. */
const active = () =>
  document.getElementById(focused()?.getAttribute('aria-activedescendant') ?? '')?.textContent;

test('typing filters, ranks, marks and highlights the best', async () => {
  const chosen: string[] = [];
  const { container } = mount(
    <Finder.Root items={fruits} onChoose={(key) => chosen.push(key)}>
      <label htmlFor="fruit">Fruit</label>
      <Finder.Field id="fruit" />
      <FinderItems most={3} />
    </Finder.Root>,
  );
  await press(field());
  // Nothing is typed yet, so `most` cuts the five fruits to the first three, and no option is
  // highlighted.
  expect(shown()).toEqual(['Apple', 'Apricot', 'Banana']);
  expect(active()).toBeUndefined();

  await type('ap');
  // `Grape` has its match in the middle and so ranks behind the two that begin with it.
  expect(shown()).toEqual(['Apple', 'Apricot', 'Grape']);
  expect(find(container, '[role=option]:last-child').innerHTML).toContain('<mark>ap</mark>');
  expect(active()).toBe('Apple');

  await pressKeys('ArrowDown', 'ArrowDown');
  expect(active()).toBe('Grape');
  // The query is `apr` now, which no longer fits `Grape`. A new query looks for the best answer
  // again instead of keeping what the arrow keys chose.
  await type('r');
  expect(active()).toBe('Apricot');
  await pressKeys('Enter');
  await press(page.getByRole('option', { name: 'Apricot' }));
  // Enter chose it once and the press once more, so choosing neither removes the option nor
  // swallows a repeat. The focus has to stay in the field even after a press on an option.
  expect(chosen).toEqual(['Apricot', 'Apricot']);
  expect(focused()).toBe(field().element());

  expect(await heard(field().element())).toMatchObject({ role: 'combobox', name: 'Fruit' });
  expect(await heard(page.getByRole('listbox').element())).toMatchObject({ name: 'Fruit' });
  const { violations } = await run(container);
  expect(violations).toEqual([]);
});

test('composed options hide, and their groups and lines with them', async () => {
  mount(
    <Finder.Root filter="contains">
      <Finder.Field aria-label="Fruit" />
      <Finder.List>
        <Finder.Group>
          <Finder.GroupLabel>Soft</Finder.GroupLabel>
          <Finder.Item value="1">Plum</Finder.Item>
          <Finder.Item value="2" disabled>
            Peach
          </Finder.Item>
        </Finder.Group>
        <Finder.Separator />
        <Finder.Item value="3" keywords={['berry']}>
          Currant
        </Finder.Item>
      </Finder.List>
      <Finder.Empty>{({ empty }) => empty && 'Nothing'}</Finder.Empty>
    </Finder.Root>,
  );
  // Gives the roles of what isn't hidden, in document order; `none` is the line between the
  // groups. Only an element's own `hidden` counts, so options in a hidden group must be hidden
  // themselves.
  const visible = () =>
    Array.from(document.querySelectorAll('[data-slot^=finder-]:not([hidden])'))
      .filter((element) => element.matches('[role=option], [role=group], [role=none]'))
      .map((element) => element.getAttribute('role'));
  expect(await heard(page.getByRole('group').element())).toMatchObject({ name: 'Soft' });
  expect(visible()).toEqual(['group', 'option', 'option', 'none', 'option']);

  await press(field());
  // Only the keyword of `Currant` matches. The group has no visible option left, and the line
  // nothing to divide.
  await type('berry');
  expect(visible()).toEqual(['option']);
  // Selects the whole text and deletes it, so that `p` starts a new query and isn't added to
  // `berry`.
  await pressKeys('End', 'Shift+Home', 'Backspace');
  await type('p');
  // A disabled option still matches and is shown, though `Plum` gets the highlight.
  expect(visible()).toEqual(['group', 'option', 'option']);
  expect(active()).toBe('Plum');
  await type('x');
  expect(visible()).toEqual([]);
  await expect.element(page.getByText('Nothing')).toBeVisible();
});

test('the highlight stays with its option while others come and go', async () => {
  const moves: [string | null, string | undefined][] = [];
  const list = (items: ListData) => (
    <Finder.Root
      items={items}
      autoHighlight="always"
      onHighlightChange={(key, reason) => moves.push([key, reason])}
    >
      <Finder.Field aria-label="Fruit" />
      <FinderItems most={10} />
    </Finder.Root>
  );
  const { update } = mount(list(fruits));
  await hover(page.getByRole('option', { name: 'Banana' }));
  update(list(['Fig', ...fruits]));
  update(list(['Fig', 'Grape']));
  // Adding `Fig` in front makes no entry, because `Banana` is still there and the query is the
  // same. Once `Banana` goes, the highlight falls to the first option. The first move has no
  // reason, as nothing was highlighted before.
  expect(moves).toEqual([
    ['Apple', undefined],
    ['Banana', 'item-hover'],
    ['Fig', 'item-removed'],
  ]);
});

function ShortQuery() {
  const [query, setQuery] = useState('');
  return (
    <Finder.Root items={fruits} query={query} onQueryChange={(next) => setQuery(next.slice(0, 2))}>
      <Finder.Field aria-label="Fruit" />
      <FinderItems most={10} />
    </Finder.Root>
  );
}

test('an owner who holds the query decides what the list shows', async () => {
  mount(<ShortQuery />);
  await press(field());
  await type('grape');
  expect(field().element()).toHaveValue('gr');
  // The owner cuts `grape` to `gr`, and the list must filter by what the owner kept, not by what
  // was typed.
  expect(shown()).toEqual(['Grape']);
  expect(active()).toBe('Grape');
});

test('the highlight answers a query that its owner is yet to give', async () => {
  const list = finder({ id: 'fruit', items: fruits, query: '' });
  const highlighted = () => list.get().highlighted;
  // The owner's query is still empty here; the highlight is worked out as if it were `gr` already.
  list.api.internal.settleFor('gr');
  expect(highlighted()).toBe('Grape');
  list.setOptions({ items: fruits, query: 'gr' });
  // Once the awaited query arrives, the highlight is settled again in a microtask, which has to
  // run before the check.
  await Promise.resolve();
  expect(highlighted()).toBe('Grape');
  list.setOptions({ items: fruits, query: 'ba' });
  // No `settleFor` came before this query, so the change itself has to move the highlight, and at
  // once, as nothing is awaited.
  expect(highlighted()).toBe('Banana');
});

test('a text may write its matches itself, and is plain when it is left', async () => {
  const { container, unmount } = mount(
    <Finder.Root filter="contains">
      <Finder.Field aria-label="Place" />
      <Finder.List>
        <Finder.Item value="bar">
          <Finder.ItemText text="Bar" write />
        </Finder.Item>
      </Finder.List>
    </Finder.Root>,
  );
  // Held on to from the start, because the span can't be found in the page after unmounting. The
  // match ignores case, but the marked text keeps its own.
  const text = find(container, '[role=option] span');
  await press(field());
  await type('AR');
  expect(text.innerHTML).toBe('B<mark>ar</mark>');
  unmount();
  expect(text.innerHTML).toBe('Bar');
});

test('a finder that went leaves nothing behind', async () => {
  const finder = (
    <Finder.Root items={fruits}>
      <Finder.Field aria-label="Fruit" />
      <FinderItems most={10} />
    </Finder.Root>
  );
  // This first round comes before the count begins, so whatever a first use sets up for good isn't
  // taken for a leftover of the second.
  mount(finder).unmount();
  const left = countLeftovers();
  mount(finder).unmount();
  // Lets clean-up that was put off to a microtask finish before the count.
  await Promise.resolve();
  expect(left()).toEqual({ listeners: 0, observers: 0 });
});
