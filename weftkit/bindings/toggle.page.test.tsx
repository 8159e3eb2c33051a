/*
 * Tests toggles in a real browser page: alone, in a group and in a toolbar. Most of them mount the
 * group that `marks` builds, act on it with presses or keys, and compare what the callbacks heard
 * or what the page shows. `pressed` and `stops` read the page itself, in document order, so they
 * check the rendered attributes and not the component's state.
 */
import type { ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { Toggle, ToggleGroup, type ToggleGroupProps } from '#weftkit/bindings/toggle.tsx';
import { Toolbar, ToolbarButton, ToolbarGroup } from '#weftkit/bindings/toolbar.tsx';
import type { ChangeDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused } from '#weftkit/testing/questions.ts';

/**
 * Code is disabled in all groups built here, so the tests can check that it takes focus but no
 * press. `last` adds a toggle behind it.
 */
const marks = (props: ToggleGroupProps, last?: ReactNode) => (
  <ToggleGroup aria-label="Marks" {...props}>
    <Toggle value="bold">Bold</Toggle>
    <Toggle value="italic">Italic</Toggle>
    <Toggle value="code" disabled>
      Code
    </Toggle>
    {last}
  </ToggleGroup>
);

const button = (name: string) => page.getByRole('button', { name });
const pressed = () =>
  page
    .getByRole('button', { pressed: true })
    .elements()
    .map(({ textContent }) => textContent);
/**
 * The texts of whatever Tab can stop at through `tabindex="0"`. A single entry shows that the
 * toggles share one stop.
 */
const stops = () =>
  Array.from(document.querySelectorAll('[tabindex="0"]'), ({ textContent }) => textContent);

// `values` lists the calls of `onValueChange` in order, so an ignored press adds no entry. With
// several allowed, Italic gives `['italic', 'gone']`, then Bold goes in front of it as in the
// page. `gone` matches no toggle, yet is kept at the end.
test.each<{ name: string; props: ToggleGroupProps; presses: string[]; values: string[][] }>([
  {
    name: 'holds one, or none',
    props: {},
    presses: ['Italic', 'Bold', 'Bold'],
    values: [['italic'], ['bold'], []],
  },
  {
    name: 'may insist on one',
    props: { deselectable: false },
    presses: ['Bold', 'Bold'],
    values: [['bold']],
  },
  {
    name: 'lists several as they stand in the page',
    props: { multiple: true, defaultValue: ['gone'] },
    presses: ['Italic', 'Bold', 'Italic'],
    values: [
      ['italic', 'gone'],
      ['bold', 'italic', 'gone'],
      ['bold', 'gone'],
    ],
  },
  { name: 'leaves out what is disabled', props: {}, presses: ['Code'], values: [] },
  { name: 'is silent when disabled', props: { disabled: true }, presses: ['Bold'], values: [] },
])('a group of toggles $name', async ({ props, presses, values }) => {
  const heard: unknown[] = [];
  mount(marks({ ...props, onValueChange: (value) => heard.push(value) }));
  for (const name of presses) await press(button(name));
  expect(heard).toEqual(values);
});

test('a toggle hears of its change before its group, and may refuse', async () => {
  const onValueChange = vi.fn();
  // Cancelling the toggle's own change must also keep the group from hearing of it. The press on
  // Bold afterwards shows that the group's callback does work, and that its reason is `item-press`
  // where the toggle's was `press`.
  const refuse = vi.fn((_pressed: boolean, details: ChangeDetails) => details.cancel());
  mount(
    marks(
      { onValueChange },
      <Toggle value="link" onPressedChange={refuse}>
        Link
      </Toggle>,
    ),
  );
  await press(button('Link'));
  expect(refuse.mock.calls[0]?.[1].reason).toBe('press');
  expect(onValueChange).not.toHaveBeenCalled();
  await press(button('Bold'));
  expect(onValueChange.mock.calls[0]?.[1].reason).toBe('item-press');
});

test('an owner who holds the value decides', async () => {
  // No `onValueChange` answers here, so the press on Italic must leave Bold pressed until the
  // owner passes another value.
  const { update } = mount(marks({ value: ['bold'] }));
  await press(button('Italic'));
  expect(pressed()).toEqual(['Bold']);
  update(marks({ value: ['italic'] }));
  expect(pressed()).toEqual(['Italic']);
});

test('Tab reaches the pressed toggle first, later the last one used', async () => {
  mount(marks({ defaultValue: ['italic'] }));
  await expect.poll(stops).toEqual(['Italic']);
  await pressKeys('Tab', 'ArrowRight');
  expect(focused()?.textContent).toBe('Code');
  // Enter does nothing on the disabled Code, and Shift+ArrowRight doesn't move. The plain
  // ArrowRight then wraps from Code to Bold, which becomes the tab stop while Italic stays
  // pressed.
  await pressKeys('Enter', 'Shift+ArrowRight', 'ArrowRight');
  expect(stops()).toEqual(['Bold']);
  expect(pressed()).toEqual(['Italic']);
});

test('in a toolbar, toggles stand in its order and are disabled with it', async () => {
  const bar = (disabled: boolean) => (
    <Toolbar disabled={disabled}>
      <ToolbarButton>Undo</ToolbarButton>
      {marks({ multiple: true })}
      <ToolbarGroup disabled>
        <Toggle>Pin</Toggle>
      </ToolbarGroup>
      <Toggle defaultPressed>Wide</Toggle>
    </Toolbar>
  );
  const { update } = mount(bar(false));
  await expect.poll(stops).toEqual(['Undo']);
  // Tab reaches Undo, then the arrows lead to Bold and Italic, which Space presses, and on over
  // Code to Pin. Disabled toggles are thus still stops for the arrows.
  await pressKeys('Tab', 'ArrowRight', 'Space', 'ArrowRight', 'Space', 'ArrowRight', 'ArrowRight');
  expect(focused()?.textContent).toBe('Pin');
  // Space is ignored on Pin, whose toolbar group is disabled. On Wide it releases the toggle,
  // which started out pressed.
  await pressKeys('Space', 'ArrowRight', 'Space');
  expect(pressed()).toEqual(['Bold', 'Italic']);
  expect(stops()).toEqual(['Wide']);

  // With the whole bar disabled, Space would press Wide again and the click would release Bold.
  // Neither happens, though Bold still takes the focus.
  update(bar(true));
  await pressKeys('Space');
  await press(button('Bold'));
  expect(pressed()).toEqual(['Bold', 'Italic']);
  expect(focused()?.textContent).toBe('Bold');
});

test('any element may be a toggle, and a fieldset disables it', async () => {
  const { container } = mount(
    <fieldset>
      <Toggle render={<span />}>Loud</Toggle>
      <Toggle>Plain</Toggle>
    </fieldset>,
  );
  // Loud is pressed, released and pressed again, so both keys work on a span; then Tab leads to
  // Plain, which Space presses.
  await pressKeys('Tab', 'Enter', 'Space', 'Enter', 'Tab', 'Space');
  expect(pressed()).toEqual(['Loud', 'Plain']);
  // A span has no native disabled state, so the fieldset's must be carried over to
  // `aria-disabled`, here after a change made directly in the DOM.
  find(container, 'fieldset').disabled = true;
  await expect.element(button('Loud')).toHaveAttribute('aria-disabled', 'true');
  await press(button('Loud'));
  expect(pressed()).toEqual(['Loud', 'Plain']);
});
