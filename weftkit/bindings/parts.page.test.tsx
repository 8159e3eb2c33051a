/*
 * Checks how createParts turns a primitive into React components, with a small outline made for
 * the purpose: sections with a title and a body, of which one is open. Pressing a title sets the
 * open key in the store, and sections, titles and bodies work out their state, attributes and
 * presence from it. Renders are counted, too, since a change should reach just the parts that it
 * concerns.
 */
import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { renderToString } from 'react-dom/server';
import { expect, test } from 'vitest';
import { createParts } from '#weftkit/bindings/create-parts.tsx';
import { useHandle, useNearest } from '#weftkit/bindings/scope.tsx';
import { createController } from '#weftkit/core/foundation/kernel/controller.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import { press, pressKeys, typeThroughInputMethod } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';

/** Sections of fields, one of which is open: enough to need every kind of part. */
const form = definePrimitive({
  name: 'outline',
  options: { open: 'string', controller: 'value' },
  state: () => ({ open: 'a', seen: 0, keys: '' }),
  // Without an open prop nothing is synced; handing on undefined could overwrite the key that a
  // press has set.
  sync: ({ open }) => (open === undefined ? {} : { open }),
  live: ['seen'],
  api: ({ store }) => ({
    show: (open: string) => store.set({ open }),
    // Touches only seen, which the title shows through a live attribute, so a test can change the
    // store without a reason to render.
    look: () => store.set({ seen: store.get().seen + 1 }),
    note: (key: string) => store.set({ keys: store.get().keys + key }),
  }),
  slots: (slot) => ({
    root: slot({}),
    section: slot({
      props: { value: 'key' },
      selects: { open: (part) => [part.key], seen: [] },
      state: ({ open }, { key }) => ({ open: open === key }),
      // The title builds its aria-controls the same way from its section, so key a gives an id
      // that ends in -a in both places.
      attrs: (_, { id, key }) => ({ id: `${id}-${key}` }),
    }),
    title: slot({
      role: 'button',
      props: { section: { kind: 'string', from: 'section.value', required: true } },
      // An empty keys gives undefined, which leaves the attribute out; the test of unfinished
      // words counts on that.
      attrs: ({ open, keys }, { id, props }) => ({
        'aria-controls': `${id}-${props.section}`,
        'aria-label': 'Section',
        'aria-expanded': String(open === props.section),
        class: 'kit',
        tabindex: '0',
        'data-keys': keys || undefined,
      }),
      live: ({ seen }) => ({ 'data-seen': String(seen) }),
      on: { keydown: (event, { api }) => api.note(event.key) },
      press: ({ api, props }) => api.show(props.section),
    }),
    body: slot({
      props: { section: { kind: 'string', from: 'section.value', required: true } },
      // The body of a closed section isn't in the page, so a search for p finds the open one.
      present: ({ open }, { props }) => open === props.section,
    }),
  }),
});

const Outline = createParts(form, { root: 'div', section: 'section', title: 'h2', body: 'p' });

const section = (value: string, children?: ReactNode) => (
  <Outline.Section key={value} value={value}>
    <Outline.Title>{value}</Outline.Title>
    <Outline.Body>{children}</Outline.Body>
  </Outline.Section>
);

test('parts know the parts around them, and are there only while present', async () => {
  const { container } = mount(
    <Outline.Root>{['a', 'b'].map((key) => section(key, key))}</Outline.Root>,
  );
  // Matched by its end, since the part before -b is made at run time.
  const title = find(container, '[aria-controls$="-b"]');
  expect(find(container, 'p').textContent).toBe('a');
  await press(title);
  expect(find(container, 'p').textContent).toBe('b');
  expect(title.getAttribute('aria-expanded')).toBe('true');
});

test('of a list only the items change that a value enters or leaves', () => {
  const controller = createController<ReturnType<typeof form>['api']>();
  const rendered: string[] = [];
  const { container } = mount(
    <Outline.Root controller={controller}>
      {['a', 'b', 'c'].map((key) => (
        <Outline.Section key={key} value={key}>
          {({ open }) => {
            rendered.push(key);
            return open && <Outline.Title />;
          }}
        </Outline.Section>
      ))}
    </Outline.Root>,
  );
  // The first renders don't count.
  rendered.length = 0;
  flushSync(() => controller.look());
  expect(find(container, 'h2').dataset.seen).toBe('1');
  // The title's data-seen is 1 already, yet no section was rendered for it.
  expect(rendered).toEqual([]);
  flushSync(() => controller.show('c'));
  // a closes and c opens; b has open as false before and after, so it isn't rendered.
  expect(rendered).toEqual(['a', 'c']);
});

test('an author adds looks and names, and cannot take the kit its attributes', () => {
  const { container } = mount(
    <Outline.Root>
      <Outline.Section value="a">
        <Outline.Title
          render={<strong className="element" />}
          className={() => 'own'}
          aria-label="Payment"
          role="heading"
          data-slot="mine"
        />
      </Outline.Section>
    </Outline.Root>,
  );
  const title = find(container, 'strong');
  // All three classes stay. The author's label beats the kit's, but role and data-slot don't give
  // way.
  expect(title.className).toBe('own kit element');
  expect(title.ariaLabel).toBe('Payment');
  expect([title.role, title.dataset.slot]).toEqual(['button', 'outline-title']);
});

test('an id that the author gives is named wherever the kit would name its own', async () => {
  // The second title names section b by its own prop, though it stands in a section a.
  const page = (id?: string) => (
    <Outline.Root>
      <Outline.Section value="a">
        <Outline.Title />
      </Outline.Section>
      <Outline.Section value="b" id={id} />
      <Outline.Section value="a">
        <Outline.Title section="b" />
      </Outline.Section>
    </Outline.Root>
  );
  const { container } = mount(page('pay'));
  const controls = () => container.querySelectorAll('h2')[1]?.getAttribute('aria-controls');
  await expect.poll(controls).toBe('pay');
  const named = find(container, '#pay');
  // Changed in the page itself, without a render, and the title must still follow.
  named.id = 'pay-later';
  await expect.poll(controls).toBe('pay-later');
  named.remove();
});

test("the author's handlers run first, and can keep the kit's from running", async () => {
  const { container } = mount(
    <Outline.Root>
      <Outline.Section value="a">
        <Outline.Title
          onKeyDown={(event) => {
            // Preventing x keeps the kit's keydown from noting it, so y, x, z leaves yz.
            if (event.key === 'x') event.preventDefault();
          }}
        />
      </Outline.Section>
    </Outline.Root>,
  );
  const title = find(container, 'h2');
  title.focus();
  await pressKeys('y', 'x', 'z');
  expect(title.dataset.keys).toBe('yz');
});

test('keys that write an unfinished word reach no component', async () => {
  const { container } = mount(
    <Outline.Root>
      <Outline.Section value="a">
        <Outline.Title render={<input />} />
      </Outline.Section>
    </Outline.Root>,
  );
  const field = find(container, 'input');
  field.focus();
  await typeThroughInputMethod(['に'], '日');
  expect(field.value).toBe('日');
  // The text arrives, but its keys were part of a composition, so keys stayed empty and the
  // attribute is missing.
  expect(field.dataset.keys).toBeUndefined();
});

/**
 * useHandle throws without a root, while useNearest gives nothing and lets the component decide.
 */
const NeedsHandle = () => useHandle(form).state.open;
const Finds = () => (useNearest(form) ? 'inside' : 'outside');

test.each([
  {
    name: 'a part without its root',
    page: <Outline.Section value="a" />,
    message: 'The outline section part must be used inside its root.',
  },
  {
    name: 'a part without the part that it belongs to',
    page: (
      <Outline.Root>
        <Outline.Title />
      </Outline.Root>
    ),
    message: '<OutlineTitle> must be used inside <OutlineSection>.',
  },
  {
    name: 'a component that needs a root',
    page: <NeedsHandle />,
    message: 'The outline parts must be used inside their root.',
  },
])('$name says what it misses', ({ page, message }) => {
  // Rendering to a string passes the error straight to the caller, with no page to mount.
  expect(() => renderToString(page)).toThrow(message);
});

test('a component may ask whether there is a root', () => {
  const { container } = mount([
    <Finds key="out" />,
    <Outline.Root key="in">
      <Finds />
    </Outline.Root>,
  ]);
  expect(container.textContent).toBe('outsideinside');
});
