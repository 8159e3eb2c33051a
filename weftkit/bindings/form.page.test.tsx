/*
 * Fills, sends, resets and disables a form by keyboard and compares what `FormData` reads from it
 * at each stage. `mountForm` builds a form with a control of each kind inside one fieldset and
 * records every submit, for the test of the whole round and for the one that counts leftovers. The
 * steps of the long test depend on each other: the focus stays where the last key left it, so a
 * control added or moved in the form shifts the keys after it.
 */
import { expect, test } from 'vitest';
import { Checkbox } from '#weftkit/bindings/checkbox.tsx';
import { Field, FieldError, FieldLabel, FieldLegend, FieldSet } from '#weftkit/bindings/field.tsx';
import { Input } from '#weftkit/bindings/input.tsx';
import { NumberInput, NumberInputControl } from '#weftkit/bindings/number-input.tsx';
import { Radio, RadioGroup } from '#weftkit/bindings/radio.tsx';
import { SegmentedControl, SegmentedControlItem } from '#weftkit/bindings/segmented-control.tsx';
import { Slider, SliderControl, SliderThumb, SliderTrack } from '#weftkit/bindings/slider.tsx';
import { pressKeys, type } from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused, heard } from '#weftkit/testing/questions.ts';

/** A form with one control of each kind, and what it sent. */
function mountForm() {
  // One list of entries for each submit. Spreading `FormData` into pairs keeps their order, so the
  // comparison also covers the order of the controls.
  const sent: [string, FormDataEntryValue][][] = [];
  const form = (disabled: boolean) => (
    <form
      onSubmit={(event) => {
        // Keeps the page from navigating away, which would end the test.
        event.preventDefault();
        sent.push([...new FormData(event.currentTarget)]);
      }}
    >
      <FieldSet disabled={disabled}>
        <FieldLegend>Your stay</FieldLegend>
        <Field name="city">
          <FieldLabel>City</FieldLabel>
          <Input required />
          <FieldError>Where to?</FieldError>
        </Field>
        <Field name="breakfast">
          <FieldLabel>Breakfast</FieldLabel>
          <Checkbox />
          <FieldError />
        </Field>
        <Field name="price">
          <FieldLabel>Price</FieldLabel>
          <Slider defaultValue={[20, 80]} step={5}>
            <SliderControl>
              <SliderTrack>
                <SliderThumb index={0} aria-label="At least" />
                <SliderThumb index={1} aria-label="At most" />
              </SliderTrack>
            </SliderControl>
          </Slider>
          <FieldError />
        </Field>
        <Field name="deposit">
          <FieldLabel>Deposit</FieldLabel>
          <NumberInput locale="de-DE" step={0.1} min={0} defaultValue={0.5}>
            <NumberInputControl />
          </NumberInput>
          <FieldError />
        </Field>
        <Field name="room">
          <FieldLabel>Room</FieldLabel>
          <RadioGroup defaultValue="single">
            <Radio value="single">Single</Radio>
            <Radio value="double">Double</Radio>
          </RadioGroup>
          <FieldError />
        </Field>
      </FieldSet>
      <button type="submit">Book</button>
      <button type="reset">Start over</button>
    </form>
  );
  const { container, update, unmount } = mount(form(false));
  return {
    container,
    form: find(container, 'form'),
    sent,
    // Both buttons stand outside the fieldset, so the form can still be submitted while its
    // controls are disabled.
    disable: () => update(form(true)),
    unmount,
  };
}

/**
 * `breakfast` is missing because an unchecked checkbox sends no entry. The slider sends both
 * thumbs as one value, and the deposit is sent with a point although its locale shows a comma.
 */
const INITIAL = [
  ['city', ''],
  ['price', '20/80'],
  ['deposit', '0.5'],
  ['room', 'single'],
];

test('a form is filled, sent and reset by keyboard alone', async () => {
  const { container, sent, disable, form } = mountForm();
  const entries = () => [...new FormData(form)];
  const errors = () =>
    Array.from(container.querySelectorAll('[data-slot=field-error]'), (error) => error.textContent);
  const city = find(container, 'input');
  expect(entries()).toEqual(INITIAL);

  // The city is empty and required, so the submit is refused: nothing is sent, and the focus goes
  // from the button to the first invalid control.
  find(container, '[type=submit]').focus();
  await pressKeys('Enter');
  await expect.poll(errors).toEqual(['Where to?']);
  expect([focused(), sent]).toEqual([city, []]);
  expect(await heard(city)).toMatchObject({
    name: 'City',
    description: 'Where to?',
    invalid: true,
  });

  await type('Köln');
  await expect.poll(errors).toEqual([]);
  // From the city on to the checkbox, which Space checks.
  await pressKeys('Tab', 'Space');
  // ArrowRight moves the first thumb one step of 5, from 20 to 25. On the second, PageDown goes
  // from 80 to 30 and ArrowUp back up to 35.
  await pressKeys('Tab', 'ArrowRight', 'Tab', 'PageDown', 'ArrowUp');
  // Selects the `0,5` that is there, so that typing replaces it.
  await pressKeys('Tab', 'Control+a');
  // In German the point groups thousands and the comma starts the decimals, so this is sent as
  // `1234.5`.
  await type('1.234,5');
  // The radio group is a single tab stop in which ArrowDown moves on and chooses `double`. The
  // next Tab reaches the submit button.
  await pressKeys('Tab', 'ArrowDown', 'Tab', 'Enter');
  expect(sent).toEqual([
    [
      ['city', 'Köln'],
      ['breakfast', 'on'],
      ['price', '25/35'],
      ['deposit', '1234.5'],
      ['room', 'double'],
    ],
  ]);

  await pressKeys('Tab', 'Enter');
  await expect.poll(entries).toEqual(INITIAL);
  // What the controls show is separate from what they send, so a reset has to bring back both. The
  // deposit reads `0,5` here and `0.5` in the entries.
  const shown = container.querySelectorAll<HTMLInputElement>('[type=range], [inputmode]');
  expect(Array.from(shown, ({ value }) => value)).toEqual(['20', '80', '0,5']);
  expect(errors()).toEqual([]);

  disable();
  expect(entries()).toEqual([]);
  // Back from the reset button to the submit button. The city is empty again but doesn't hold the
  // submit up, because disabled controls are neither validated nor sent.
  await pressKeys('Shift+Tab', 'Enter');
  expect(sent.at(-1)).toEqual([]);
});

test('a form that goes takes its listeners along', async () => {
  // A first form comes and goes before the count starts, so that what is set up once for the whole
  // page isn't taken for a leftover.
  mountForm().unmount();
  const left = countLeftovers();
  const { container, unmount } = mountForm();
  // What a control sets up only when it gets the focus has to go as well, even though it is
  // unmounted without losing the focus first.
  find(container, '[type=range]').focus();
  unmount();
  await expect.poll(left).toEqual({ listeners: 0, observers: 0 });
});

test('a control takes the name of its field, and says when it needs a value', async () => {
  const { container } = mount(
    <form>
      <Field name="view">
        <SegmentedControl defaultValue="list">
          <SegmentedControlItem value="list">List</SegmentedControlItem>
        </SegmentedControl>
      </Field>
      <Field name="seats">
        <NumberInput required>
          <NumberInputControl />
        </NumberInput>
      </Field>
    </form>,
  );
  const form = find(container, 'form');
  // Neither control has a name of its own. The empty number is still sent, as an empty text, and
  // is what makes the form invalid.
  expect([[...new FormData(form)], form.checkValidity()]).toEqual([
    [
      ['view', 'list'],
      ['seats', ''],
    ],
    false,
  ]);
  find(container, '[inputmode]').focus();
  await type('2');
  expect(form.checkValidity()).toBe(true);
});
