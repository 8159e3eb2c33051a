/*
 * Tests checkboxes in a real page, through presses, keys, form data and accessibility attributes
 * rather than through internals. Most tests mount a small form or label, act on it like a person
 * and then read the DOM, polling where an update may come later. A group owner written here as a
 * primitive supplies the context for the test of parent and child checkboxes.
 */
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { expect, onTestFinished, test } from 'vitest';
import { Checkbox, CheckboxGroupContext, CheckboxIndicator } from '#weftkit/bindings/checkbox.tsx';
import { Field, FieldLabel } from '#weftkit/bindings/field.tsx';
import { Switch } from '#weftkit/bindings/switch.tsx';
import { usePrimitive } from '#weftkit/bindings/use-primitive.ts';
import type { checkbox } from '#weftkit/core/components/checkbox/checkbox.ts';
import type { CheckboxGroup } from '#weftkit/core/components/checkbox/checkbox-group.ts';
import { createController } from '#weftkit/core/foundation/kernel/controller.ts';
import type { ChangeDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import { holdKey, press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find, placeHtml } from '#weftkit/testing/place.ts';
import { focused, heard } from '#weftkit/testing/questions.ts';

/**
 * Gives the name and value pairs that the form would send at this moment, so controls that are off
 * or disabled are missing from it.
 */
const formData = (container: Element) => Array.from(new FormData(find(container, 'form')));
const box = (container: Element) => find(container, '[role=checkbox]');

test('a form gets what is checked, and takes a reset back', async () => {
  // Both controls report into one list, so it also shows the order of their changes.
  const reasons: string[] = [];
  const report = (_: unknown, { reason }: ChangeDetails) => reasons.push(reason);
  const { container } = mount(
    <form>
      <Checkbox name="mute" onCheckedChange={report} />
      <Checkbox name="all" defaultChecked="indeterminate" />
      <Checkbox name="held" checked value="yes" />
      <Switch name="loud" defaultChecked onCheckedChange={report} />
    </form>,
  );
  // The listeners sit on the container outside the form, so an event has to bubble to be counted.
  const events: string[] = [];
  for (const type of ['input', 'change']) {
    container.addEventListener(type, () => events.push(type));
  }
  // `mute` is off and `all` is indeterminate, so neither is sent. `held` sends its own value,
  // while `loud` has none and sends `on`.
  expect(formData(container)).toEqual([
    ['held', 'yes'],
    ['loud', 'on'],
  ]);
  await press(box(container));
  await press(find(container, '[role=switch]'));
  expect(formData(container)).toEqual([
    ['mute', 'on'],
    ['held', 'yes'],
  ]);
  expect(events).toEqual(['input', 'change', 'input', 'change']);

  // A reset returns `mute` to off and `loud` to on, and each reports it with the reason `reset`.
  // `held` keeps its value because its owner never changes it.
  find(container, 'form').reset();
  await expect.poll(() => reasons).toEqual(['press', 'press', 'reset', 'reset']);
  expect(formData(container)).toEqual([
    ['held', 'yes'],
    ['loud', 'on'],
  ]);
  // Two presses gave two events each. The reset adds none, so the count is still four.
  expect(events).toHaveLength(4);
});

test('Enter submits the form once, however long it is held', async () => {
  let submitted = 0;
  const { container } = mount(
    <form
      onSubmit={(event) => {
        event.preventDefault();
        submitted++;
      }}
    >
      <Checkbox name="mute" />
      <button type="submit">Send</button>
    </form>,
  );
  box(container).focus();
  const release = await holdKey('Enter', 3);
  await release();
  // One submission in spite of the held key, and the empty form data shows that Enter didn't check
  // the box on the way.
  expect([submitted, formData(container)]).toEqual([1, []]);
});

// The attributes are listed in the order of `names` below. A fieldset leaves the checkbox without
// a `disabled` attribute of its own, yet it has to be announced as disabled. A read-only checkbox
// is locked too, but it stays in the tab order and isn't called disabled.
test.each([
  { name: 'a fieldset around it', page: <Checkbox />, attributes: ['true', null, null] },
  { name: 'itself', page: <Checkbox disabled />, attributes: ['true', '', null] },
  { name: 'its field', page: <Checkbox />, field: true, attributes: ['true', '', null] },
  { name: 'being read-only', page: <Checkbox readOnly />, attributes: [null, null, '0'] },
])('a checkbox that $name locks ignores presses', async ({ name, page, field, attributes }) => {
  const { container } = mount(
    <fieldset disabled={name.startsWith('a fieldset')}>
      <Field disabled={field}>
        <FieldLabel>Mute</FieldLabel>
        {page}
      </Field>
    </fieldset>,
  );
  const names = ['aria-disabled', 'disabled', 'tabindex'];
  await expect
    .poll(() => names.map((attribute) => box(container).getAttribute(attribute)))
    .toEqual(attributes);
  await press(box(container));
  await press(find(container, 'label'));
  expect(box(container).ariaChecked).toBe('false');
});

test('a checkbox of another element is named and pressed by its labels', async () => {
  const { container } = mount(
    // biome-ignore lint/a11y/noLabelWithoutControl: the checkbox is the control
    <label>
      Mute
      <Checkbox render={<span style={{ display: 'inline-block', width: 20, height: 20 }} />} />
    </label>,
  );
  // A `span` isn't labelable in HTML, so the browser by itself wouldn't name it after the label
  // around it.
  await expect.poll(() => heard(box(container))).toMatchObject({ name: 'Mute', checked: false });
  // Aims near the upper left corner of the label, at its text, because a press on the box itself
  // would prove nothing about the label.
  await press({ x: 10, y: find(container, 'label').getBoundingClientRect().y + 10 });
  expect([box(container).ariaChecked, focused()]).toEqual(['true', box(container)]);
});

test('code asks for changes, and an owner may refuse them', () => {
  const controller = createController<ReturnType<typeof checkbox>['api']>();
  const asked: unknown[] = [];
  mount(
    <Checkbox<boolean | 'indeterminate'>
      controller={controller}
      onCheckedChange={(checked, details) => {
        // The request is recorded before it may be refused, so `asked` holds refused changes as
        // well.
        asked.push([checked, details.reason]);
        if (checked === 'indeterminate') details.cancel();
      }}
    />,
  );
  // The box is already off, so nothing changes: the call gives false and the handler isn't asked,
  // which is why `asked` has two entries for three attempts at a change.
  expect(controller.setChecked(false)).toBe(false);
  // This one does reach the handler, which cancels it. The value stays false, and so the toggle
  // that follows leads to true.
  expect(controller.setChecked('indeterminate')).toBe(false);
  expect(controller.toggle()).toBe(true);
  expect(controller.getChecked()).toBe(true);
  expect(asked).toEqual([
    ['indeterminate', 'imperative'],
    [true, 'imperative'],
  ]);
});

/**
 * An owner that holds the value itself and accepts each change, starting with the mark shown.
 */
function Held() {
  const [checked, setChecked] = useState(true);
  return (
    <Checkbox checked={checked} onCheckedChange={setChecked}>
      <CheckboxIndicator className="mark">x</CheckboxIndicator>
    </Checkbox>
  );
}

test('a mark stays until it has left, also where the owner holds the value', async () => {
  const { container } = mount(
    <>
      <style>{'.mark { transition: opacity 100s } .mark[data-ending-style] { opacity: 0 }'}</style>
      <Held />
    </>,
  );
  // The transition takes 100 seconds, so it can't end by itself during the test and the mark can
  // be looked at while it leaves.
  const mark = find(container, '.mark');
  // A mark that is there from the first render has nothing to enter from, so it gets no starting
  // style.
  expect(mark.dataset.startingStyle).toBeUndefined();
  await press(box(container));
  await expect.poll(() => mark.getAnimations()).toHaveLength(1);
  // Both attributes are present without a value, which `dataset` gives as an empty string; a
  // missing one would be undefined.
  const { unchecked, endingStyle } = mark.dataset;
  expect([mark.isConnected, unchecked, endingStyle]).toEqual([true, '', '']);
  // Ending the animation by hand stands for the 100 seconds passing, after which the mark has to
  // leave the DOM.
  for (const animation of mark.getAnimations()) animation.finish();
  await expect.poll(() => mark.isConnected).toBe(false);
});

/** An owner of checkboxes, as an app might write one. */
const toppings = definePrimitive({
  name: 'toppings',
  state: (): { value: readonly string[] } => ({ value: ['salt'] }),
  api({ id, store }): CheckboxGroup {
    // Maps each registered value to a function that tells whether its checkbox is disabled. It is
    // asked anew at each use, so a later change of that state counts.
    const children = new Map<string, () => boolean>();
    const enabled = () => [...children.keys()].filter((value) => !children.get(value)?.());
    // Every change is accepted here, hence the constant true.
    const choose = (value: readonly string[]) => {
      store.set({ value });
      return true;
    };
    // What is chosen apart from the given values. Additions start from this list so that no value
    // is held twice: with `salt` chosen, turning on `salt` and `oil` gives `salt`, `oil`.
    const others = (value: readonly string[]) =>
      store.get().value.filter((chosen) => !value.includes(chosen));
    const checked = (value: string) => store.get().value.includes(value);
    return {
      checked,
      parentChecked() {
        const { length } = store.get().value;
        // Disabled children count as well. Of three children, three chosen give true, one or two
        // give `indeterminate`, and none gives false.
        return length === children.size || (length > 0 && 'indeterminate');
      },
      name: () => 'topping',
      disabled: () => false,
      readOnly: () => false,
      form: () => undefined,
      formOwner: () => undefined,
      setChild: (value, on) => choose(on ? [...others([value]), value] : others([value])),
      // Touches enabled children alone, so a disabled one keeps the state it has, whether on or
      // off.
      setAll: (on) => choose(on ? [...others(enabled()), ...enabled()] : others(enabled())),
      allEnabledChecked: () => enabled().every(checked),
      childIds: () => (children.size ? `${id}-children` : ''),
      subscribe: store.subscribe,
      register(value, _element, isDisabled) {
        children.set(value, isDisabled);
        // The returned function takes the child out again, which also lowers the number that
        // `parentChecked` compares with.
        return () => children.delete(value);
      },
      internal: { refreshChildren: () => {} },
    };
  },
});

function Toppings() {
  return (
    <CheckboxGroupContext value={usePrimitive(toppings, {})}>
      <form>
        <Checkbox parent>All</Checkbox>
        <Checkbox value="salt">Salt</Checkbox>
        <Checkbox value="oil">Oil</Checkbox>
        <Checkbox value="nuts" disabled>
          Nuts
        </Checkbox>
      </form>
    </CheckboxGroupContext>
  );
}

test('a group holds the values of its checkboxes, and a parent stands for all', async () => {
  const { container } = mount(<Toppings />);
  const boxes = Array.from(container.querySelectorAll<HTMLElement>('[role=checkbox]'));
  const states = () => boxes.map(({ ariaChecked }) => ariaChecked);
  // `salt` is one of three, so the parent, which comes first, is mixed.
  expect(states()).toEqual(['mixed', 'true', 'false', 'false']);
  // The first press turns on both enabled boxes, but `nuts` is disabled and stays off, so the
  // parent remains mixed. Since all enabled ones are on by then, the second press clears them, and
  // the third turns them on again.
  for (const expected of [
    ['mixed', 'true', 'true', 'false'],
    ['false', 'false', 'false', 'false'],
    ['mixed', 'true', 'true', 'false'],
  ]) {
    await press(box(container));
    await expect.poll(states).toEqual(expected);
  }
  // Takes `salt` away and leaves `oil`, which is sent under the name that the group gives. The
  // parent sends nothing of its own.
  await press(boxes[1] ?? container);
  await expect.poll(() => formData(container)).toEqual([['topping', 'oil']]);
});

// Styles of the page don't reach into a shadow root, so the hidden input has to be taken out of
// the layout in both places.
test.each(['page', 'shadow root'])('what only the form sees takes no room in a %s', (where) => {
  const page = placeHtml('');
  const place = where === 'page' ? page : page.attachShadow({ mode: 'open' });
  const root = createRoot(place);
  // `flushSync` makes React finish at once, here for the removal and below so that the input
  // exists when its style is read.
  onTestFinished(() => flushSync(() => root.unmount()));
  flushSync(() => root.render(<Checkbox />));
  expect(getComputedStyle(find(place, 'input'))).toMatchObject({
    position: 'absolute',
    opacity: '0',
    pointerEvents: 'none',
  });
});
