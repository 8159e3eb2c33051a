/** A whole form, filled in by somebody who has no mouse. */
import { expect, test } from 'vitest';
import { Checkbox } from '#weftkit/bindings/checkbox.tsx';
import { Field, FieldError, FieldLabel, FieldLegend, FieldSet } from '#weftkit/bindings/field.tsx';
import { Radio, RadioGroup } from '#weftkit/bindings/radio.tsx';
import { pressKeys, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused, heard } from '#weftkit/testing/questions.ts';

test('a form is filled, sent and reset by keyboard alone', async () => {
  const sent: unknown[] = [];
  const { container } = mount(
    <form
      onSubmit={(event) => {
        event.preventDefault();
        sent.push(Array.from(new FormData(event.currentTarget)));
      }}
    >
      <Field name="name">
        <FieldLabel>Name</FieldLabel>
        <input required />
        <FieldError />
      </Field>
      <Field name="news">
        <FieldLabel>Send me news</FieldLabel>
        <Checkbox />
      </Field>
      <Field name="size">
        <FieldLabel>Size</FieldLabel>
        <RadioGroup defaultValue="small">
          <Radio value="small">Small</Radio>
          <Radio value="large">Large</Radio>
        </RadioGroup>
      </Field>
      <FieldSet disabled>
        <FieldLegend>Later</FieldLegend>
        <Checkbox name="later" defaultChecked />
        <RadioGroup name="when" defaultValue="soon">
          <Radio value="soon">Soon</Radio>
        </RadioGroup>
      </FieldSet>
      <button type="submit">Send</button>
    </form>,
  );
  const form = find(container, 'form');
  const name = find(form, 'input');
  const entries = () => Array.from(new FormData(form));
  const before = entries();

  name.focus();
  await pressKeys('Enter');
  await expect.poll(() => heard(name)).toMatchObject({ name: 'Name', invalid: true });
  expect(container.querySelectorAll('[data-slot=field-error]')).toHaveLength(1);
  expect([focused(), sent]).toEqual([name, []]);

  await type('Ada');
  await pressKeys('Tab', 'Space', 'Tab', 'ArrowDown', 'Tab');
  expect(focused()?.textContent).toBe('Send');
  await pressKeys('Enter');
  expect(sent).toEqual([
    [
      ['name', 'Ada'],
      ['news', 'on'],
      ['size', 'large'],
    ],
  ]);

  form.reset();
  await expect.poll(() => find(form, '[role=checkbox]').ariaChecked).toBe('false');
  expect(find(form, '[role=radio]').ariaChecked).toBe('true');
  expect([entries(), before]).toEqual([
    before,
    [
      ['name', ''],
      ['size', 'small'],
    ],
  ]);
});
