/*
 * Tries the helpers beneath the form controls on real elements: fieldsets that disable, fields
 * whose writes are watched, hidden inputs that stand in for a control, and what happens on
 * submitting. Many of the effects come from observers, events or timers, so the tests poll for
 * them or wait a task before they look. Where something is bound, the test releases it at the end,
 * and two tests also check what is left behind then.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { watchFieldsets } from '#weftkit/core/foundation/forms/disabled.ts';
import { watchValue, writeValue } from '#weftkit/core/foundation/forms/field-value.ts';
import { bindHiddenInput, bindValueInput } from '#weftkit/core/foundation/forms/hidden-input.ts';
import {
  claimInvalidFocus,
  dispatchChange,
  invalidFocusClaimed,
  submitImplicitly,
  valueMissingMessage,
} from '#weftkit/core/foundation/forms/submit.ts';
import { press, type } from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';
import { focused, heard } from '#weftkit/testing/questions.ts';

/**
 * Resolves in a later task, after the running script and its microtasks are through.
 */
const task = () => new Promise((done) => setTimeout(done));

test('a fieldset disables what it holds, but not its legend', async () => {
  const page = placeHtml(`
    <fieldset disabled><legend><i></i></legend><fieldset><b></b></fieldset></fieldset>`);
  // The keys are the tag names to look up, and each log keeps every answer its watcher was given.
  // `i` stands in the legend of the outer fieldset, `b` in the nested one.
  const heardOf: Record<string, boolean[]> = { i: [], b: [] };
  const left = countLeftovers();
  const stops = Object.entries(heardOf).map(([tag, log]) =>
    watchFieldsets(find(page, tag), (disabled) => log.push(disabled)),
  );
  expect(heardOf).toEqual({ i: [false], b: [true] });

  // Both changes reach the observer together. The outer fieldset lets go of `b` while the inner
  // one takes hold, so the answer stays true and nothing new is logged.
  find(page, 'fieldset').disabled = false;
  find(page, 'fieldset fieldset').toggleAttribute('disabled');
  await expect.poll(() => heardOf.b).toEqual([true]);
  // Moves `b` out of the inner fieldset into the outer one, which is enabled by now.
  find(page, 'fieldset').append(find(page, 'b'));
  await expect.poll(() => heardOf).toEqual({ i: [false], b: [true, false] });
  for (const stop of stops) stop();
  expect(left()).toEqual({ listeners: 0, observers: 0 });
});

// Each cause is logged with the value the field has at that moment, which shows that listeners
// hear of a change after it has happened.
test('a field tells who wrote it, and its property is as before when nobody listens', async () => {
  const form = find(placeHtml('<form><input value="a"></form>'), 'form');
  const field = find(form, 'input');
  const causes: string[] = [];
  const stop = watchValue(field, (cause) => causes.push(`${cause} ${field.value}`));
  field.value = 'b';
  field.focus();
  await type('c');
  // Writing as the user goes to the setter of the element's class, past the watched property.
  // That's why this gives `input d` and no `write d` before it.
  writeValue(field, 'd', { asUser: true });
  form.reset();
  await expect.poll(() => causes).toEqual(['write b', 'input bc', 'input d', 'reset a']);
  // The last listener leaves here, so the field's own property is deleted and the one of its class
  // shows through again.
  stop();
  expect(Object.hasOwn(field, 'value')).toBe(false);
});

test('a field that another layer wrapped since stays wrapped', () => {
  const field = find(placeHtml('<input>'), 'input');
  const stop = watchValue(field, () => {});
  const inner = Object.getOwnPropertyDescriptor(field, 'value') ?? {};
  // Wraps the watcher's setter as another script might. Release compares the current setter with
  // its own, finds a different one and leaves the property in place; removing it would also drop
  // the outer layer.
  Object.defineProperty(field, 'value', { ...inner, set: (text) => inner.set?.call(field, text) });
  const outer = Object.getOwnPropertyDescriptor(field, 'value');
  stop();
  expect(Object.getOwnPropertyDescriptor(field, 'value')).toEqual(outer);
});

/** A switch made of a `div`, as a control would bind it. */
function placeSwitch() {
  const page = placeHtml(`
    <form><label>Mute<input type="checkbox" name="mute"></label><div role="switch" tabindex="0"></div></form>`);
  const control = find(page, 'div');
  const listeners = new Set<() => void>();
  let on = false;
  // State and attribute change before the listeners run, since these read `checked` back and must
  // find the new value.
  const set = (next: boolean) => {
    on = next;
    control.ariaChecked = String(on);
    for (const listener of listeners) listener();
  };
  // Writes the first `aria-checked` while nobody listens yet.
  set(false);
  const release = bindHiddenInput(find(page, 'input'), {
    checked: () => on,
    subscribe(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    control: () => control,
    focus: () => control.focus(),
    activate: () => set(!on),
    reset: () => set(false),
    disabled: () => {},
  });
  return { page, control, release };
}

test('a control of plain elements is named, pressed and reset through its hidden input', async () => {
  const { page, control, release } = placeSwitch();
  const input = find(page, 'input');
  await expect.poll(() => heard(control)).toMatchObject({ role: 'switch', name: 'Mute' });

  // The label belongs to the hidden input and not to the `div`, so the press has to be passed on
  // to the switch, together with the focus.
  await press(find(page, 'label'));
  expect([control.ariaChecked, focused()]).toEqual(['true', control]);
  await expect.poll(() => input.checked).toBe(true);
  find(page, 'form').reset();
  await expect.poll(() => control.ariaChecked).toBe('false');
  expect(input.checked).toBe(false);
  release();
});

// The control turns the text into capitals, which lets the test tell its value from the one filled
// in. Its `subscribe` never calls back, so the field has to show `FILLED` without being told of a
// change.
test('what the browser fills in reaches the control, which has the last word', async () => {
  const field = find(placeHtml('<input>'), 'input');
  let value = 'a';
  const release = bindValueInput(field, {
    value: () => value,
    subscribe: () => () => {},
    focus: () => {},
    reset: () => {},
    disabled: () => {},
    autofill: (text) => {
      value = text.toUpperCase();
    },
  });
  await userEvent.fill(field, 'filled');
  field.blur();
  await expect.poll(() => field.value).toBe('FILLED');
  release();
});

// Follows the rules of HTML for implicit submission. With a submit button the form goes through
// it, and a disabled one blocks. Without a button, a second text-like field blocks, while a
// checkbox doesn't count as one.
test.each([
  { name: 'one field', html: '<input>', submits: true },
  { name: 'two fields', html: '<input><input type="email">', submits: false },
  { name: 'two fields and a button', html: '<input><input><button></button>', submits: true },
  { name: 'a disabled button', html: '<input><button disabled></button>', submits: false },
  { name: 'boxes', html: '<input><input type="checkbox">', submits: true },
])('Enter in a form with $name', ({ html, submits }) => {
  const form = find(placeHtml(`<form>${html}</form>`), 'form');
  let submitted = false;
  form.addEventListener('submit', (event) => {
    // Keeps the page from being left when the form does submit.
    event.preventDefault();
    submitted = true;
  });
  submitImplicitly(form);
  expect(submitted).toBe(submits);
});

test('of several invalid controls the first one takes the focus', async () => {
  const page = placeHtml('<form><input><input></form>');
  const form = find(page, 'form');
  const [first, second] = page.querySelectorAll('input');
  if (!first || !second) throw new Error('No fields');
  // Both claims fall into the same task, so the second finds the focus taken and changes nothing.
  // Once a task has passed, the claim has lapsed and `second` gets the focus.
  claimInvalidFocus(first, form);
  claimInvalidFocus(second, form);
  expect([focused(), invalidFocusClaimed(second, form)]).toEqual([first, true]);
  await task();
  claimInvalidFocus(second, form);
  expect(focused()).toBe(second);
});

test('a change is told once the control has settled, and not after it left', async () => {
  const page = placeHtml('<input><input>');
  const [stays, goes] = page.querySelectorAll('input');
  const told: string[] = [];
  for (const name of ['input', 'change']) page.addEventListener(name, () => told.push(name));
  // Neither call may fire at once: the log is still empty after both. The second input is removed
  // before its turn comes, so only one `input` and one `change` arrive, in this order.
  dispatchChange(stays);
  dispatchChange(goes);
  goes?.remove();
  expect(told).toEqual([]);
  await task();
  expect(told).toEqual(['input', 'change']);
  expect(valueMissingMessage('checkbox')).not.toBe(valueMissingMessage('select'));
});
