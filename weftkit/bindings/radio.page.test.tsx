/*
 * Checks radio groups and segmented controls in a browser page, as a form, a keyboard, assistive
 * technology and an owner of the value meet them. Most tests compare what is checked on screen
 * with what has the focus, what the form would send or what the callbacks were told, since these
 * can differ. The animation and indicator tests follow elements across several changes, so their
 * steps depend on the order they stand in.
 */
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { expect, test } from 'vitest';
import { Field, FieldLabel } from '#weftkit/bindings/field.tsx';
import { Radio, RadioGroup, RadioIndicator } from '#weftkit/bindings/radio.tsx';
import {
  SegmentedControl,
  SegmentedControlIndicator,
  SegmentedControlItem,
} from '#weftkit/bindings/segmented-control.tsx';
import type { radioGroup } from '#weftkit/core/components/radio/radio.ts';
import { createController } from '#weftkit/core/foundation/kernel/controller.ts';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused, heard } from '#weftkit/testing/questions.ts';

type Api = ReturnType<typeof radioGroup>['api'];

/**
 * Elements only describe what to render, so several groups can share them and still get radios of
 * their own.
 */
const radios = ['a', 'b', 'c'].map((value) => (
  <Radio key={value} value={value}>
    {value}
    <RadioIndicator className="mark" />
  </Radio>
));

/**
 * Undefined where nothing is checked.
 */
const checked = (container: Element) =>
  container.querySelector('[role=radio][aria-checked=true]')?.textContent;
const formData = (container: Element) => Array.from(new FormData(find(container, 'form')));

test('a required group without a name is checked by the browser, and sends nothing', () => {
  const { container } = mount(
    <form>
      <RadioGroup required>{radios}</RadioGroup>
    </form>,
  );
  const form = find(container, 'form');
  expect(form.checkValidity()).toBe(false);
  flushSync(() => find(container, '[role=radio]').click());
  // A form leaves controls without a name out of its data, so the list is empty although the
  // choice made the form valid.
  expect([form.checkValidity(), checked(container), formData(container)]).toEqual([true, 'a', []]);
});

test('a reset goes back to the first choice, tells it once, and leaves an owner their value', async () => {
  const told: unknown[] = [];
  const { container } = mount(
    <form>
      <RadioGroup
        name="own"
        defaultValue="a"
        onValueChange={(value, { reason, cancel }) => {
          told.push([value, reason]);
          // Refuses the reset after noting it: the callback hears of "a", yet the group stays at
          // "c".
          if (reason === 'reset') cancel();
        }}
      >
        {radios}
      </RadioGroup>
      <RadioGroup name="held" value="b">
        {radios}
      </RadioGroup>
    </form>,
  );
  const events: string[] = [];
  // Change events bubble up from the inputs, so one listener hears both groups.
  container.addEventListener('change', ({ target }) =>
    events.push((target as HTMLInputElement).value),
  );
  await press(find(container, '[role=radio]:nth-of-type(3)'));
  expect(events).toEqual(['c']);
  find(container, 'form').reset();
  await expect
    .poll(() => told)
    .toEqual([
      ['c', 'item-press'],
      ['a', 'reset'],
    ]);
  // The first group kept "c" because its reset was cancelled, and the second kept "b" because its
  // owner never gave it another value.
  await expect
    .poll(() => formData(container))
    .toEqual([
      ['own', 'c'],
      ['held', 'b'],
    ]);
  // Still the one event from the press: a reset fires no change event.
  expect(events).toEqual(['c']);
});

test.each([
  { name: 'read-only', props: { readOnly: true }, dir: 'ltr', moved: 'b', now: 'a' },
  { name: 'right-to-left', props: {}, dir: 'rtl', moved: 'c', now: 'c' },
])('ArrowRight in a $name group', async ({ props, dir, moved, now }) => {
  const { container } = mount(
    <div dir={dir}>
      <RadioGroup defaultValue="a" {...props}>
        {radios}
      </RadioGroup>
    </div>,
  );
  // Beside the radios, a press goes to the one that is checked.
  find(container, '[role=radiogroup]').click();
  expect(focused()?.textContent).toBe('a');
  await pressKeys('ArrowRight');
  expect([focused()?.textContent, checked(container)]).toEqual([moved, now]);
});

test('a radio out of use takes neither a press nor the focus, also through its label', async () => {
  const { container } = mount(
    <RadioGroup disabled>
      <Field>
        <FieldLabel>Alpha</FieldLabel>
        <Radio value="a">a</Radio>
      </Field>
    </RadioGroup>,
  );
  const radio = find(container, '[role=radio]');
  // Waits until the label has reached the radio, or the press on the label below would prove
  // nothing.
  await expect.poll(() => heard(radio)).toMatchObject({ name: 'Alpha', disabled: true });
  await press(radio);
  await press(find(container, 'label'));
  expect([focused(), checked(container)]).toEqual([undefined, undefined]);
});

/**
 * An owner that accepts each change, so the value comes back as a prop instead of being kept by
 * the group.
 */
function Held({ controller }: { controller: object }) {
  const [value, setValue] = useState<string | null>('a');
  return (
    <RadioGroup value={value} onValueChange={setValue} controller={controller}>
      {radios}
    </RadioGroup>
  );
}

test('the old mark leaves while the new one comes, also where the owner holds the value', async () => {
  const controller = createController<Api>();
  const { container } = mount(
    <>
      <style>{'.mark { transition: opacity 100s } .mark[data-ending-style] { opacity: 0 }'}</style>
      <Held controller={controller} />
    </>,
  );
  // One line for each mark in the page: the radio's text, whether it is checked, and whether it is
  // on its way out.
  const marks = () =>
    Array.from(container.querySelectorAll<HTMLElement>('.mark'), ({ dataset, parentElement }) =>
      [parentElement?.textContent, 'checked' in dataset, 'endingStyle' in dataset].join(' '),
    );
  await press(find(container, '[role=radio]:nth-of-type(2)'));
  await expect.poll(marks).toEqual(['a false true', 'b true false']);
  // The Tab key already leads to the new choice while the old mark is still leaving.
  expect(find(container, '[tabindex="0"]').textContent).toBe('b');
  // Ends the transition at once in place of waiting for it, after which the old mark is removed.
  for (const animation of document.getAnimations()) animation.finish();
  await expect.poll(marks).toEqual(['b true false']);
  // The controller can clear the choice, also through an owner: the group asks, and the owner's
  // state becomes null.
  flushSync(() => controller.setValue(null));
  expect([checked(container), controller.getValue()]).toEqual([undefined, null]);
});

test('an indicator lies on the checked segment, and tells which way it moved', async () => {
  const view = (values: string[]) => (
    <div style={{ transform: 'scale(0.5)' }}>
      <SegmentedControl
        defaultValue="a"
        style={{ position: 'relative', display: 'flex', border: '2px solid' }}
      >
        {values.map((value) => (
          <SegmentedControlItem
            key={value}
            value={value}
            style={{ boxSizing: 'border-box', width: 60, height: 20 }}
          />
        ))}
        <SegmentedControlIndicator />
      </SegmentedControl>
    </div>
  );
  const { container, update } = mount(view(['a', 'b']));
  const indicator = find(container, '[data-slot=segmented-control-indicator]');
  const [first, second] = container.querySelectorAll<HTMLElement>('[role=radio]');
  const place = (side: string) =>
    indicator.style.getPropertyValue(`--segmented-control-indicator-${side}`);
  await expect
    .poll(() => [place('left'), place('width'), place('height')])
    .toEqual(['0px', '60px', '20px']);

  second?.click();
  // Read right after the click without polling, so the place and the direction have to be written
  // by then.
  expect([place('left'), indicator.dataset.activationDirection]).toEqual(['60px', 'right']);
  // The choice doesn't change here. The second segment is pushed from 60 to 90 by its wider
  // neighbour, and the indicator must follow.
  if (first) first.style.width = '90px';
  await expect.poll(() => place('left')).toBe('90px');
  first?.click();
  expect(indicator.dataset.activationDirection).toBe('left');
  // Keys keep the existing segments, so "a" stays checked and only moves behind the new one, which
  // is 60 wide.
  update(view(['new', 'a', 'b']));
  await expect.poll(() => place('left')).toBe('60px');
});
