/*
 * Mounts fields, fieldsets and labels and checks what somebody meets there: the name and
 * description that `heard` reports, the errors in the DOM, the focus and the `data-` attributes.
 * Errors follow two sources, the browser's own validity and the `invalid` prop, and the tests tell
 * them apart by submitting, typing, resetting and changing props. Where props change, a `page`
 * function builds the tree and `update` renders it again in place, so state and ids from the
 * render before still count. Expectations are polled where the result may arrive after the action,
 * and read at once where it has to be there already.
 */
import { StrictMode } from 'react';
import { expect, test } from 'vitest';
import { Checkbox } from '#weftkit/bindings/checkbox.tsx';
import {
  Field,
  FieldDescription,
  FieldError,
  FieldLabel,
  FieldLegend,
  FieldSet,
} from '#weftkit/bindings/field.tsx';
import { Label } from '#weftkit/bindings/label.tsx';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused, hearAnnouncements, heard } from '#weftkit/testing/questions.ts';

/**
 * Two errors for two validity flags: an empty input fails `valueMissing`, a filled one that is no
 * address fails `typeMismatch`. An e-mail input never has both, so one error shows at a time.
 */
const mail = (
  <Field name="mail">
    <FieldLabel>E-mail</FieldLabel>
    <input type="email" required />
    <FieldDescription>We write rarely.</FieldDescription>
    <FieldError match="valueMissing">Please tell us</FieldError>
    <FieldError match="typeMismatch">This is no address</FieldError>
  </Field>
);

const field = (container: Element) => find(container, '[data-slot=field]');
/**
 * Gives the texts in document order. An empty list means that no error is rendered at all.
 */
const errors = (container: Element) =>
  Array.from(container.querySelectorAll('[data-slot=field-error]'), (error) => error.textContent);

test('an error shows only once somebody tried to submit, and follows what they type', async () => {
  // Listening starts before the mount, so an announcement made while mounting would be in `said`
  // too and fail the exact comparison below.
  const said = hearAnnouncements();
  const { container } = mount(
    <StrictMode>
      <form>
        {mail}
        <button type="submit">Send</button>
      </form>
    </StrictMode>,
  );
  const input = find(container, 'input');
  await expect
    .poll(() => heard(input))
    .toMatchObject({ name: 'E-mail', description: 'We write rarely.', required: true });
  // The input has no name of its own and takes `mail` from its field. It is empty and required, so
  // the browser already holds it invalid, yet nothing shows that before a submit.
  expect([input.name, input.ariaInvalid, errors(container)]).toEqual(['mail', null, []]);

  // The browser refuses to submit an empty required input. That brings the error out and moves the
  // focus to the input.
  await press(find(container, 'button'));
  await expect
    .poll(() => heard(input))
    .toMatchObject({ description: 'We write rarely. Please tell us', invalid: true });
  expect(focused()).toBe(input);
  // With `a` the value isn't missing any more but is no address, so the second error replaces the
  // first without another submit.
  await type('a');
  await expect
    .poll(() => heard(input))
    .toMatchObject({ description: 'We write rarely. This is no address' });
  // The focus told of the first one.
  await expect.poll(() => said).toEqual(['This is no address']);

  // `a@b` is an address to the browser, which asks for no dot. Backspace leaves `a@`, which is
  // none, and the error returns at once because the form was already submitted.
  await type('@b');
  await expect.poll(() => field(container).dataset.valid).toBe('');
  expect(errors(container)).toEqual([]);
  await pressKeys('Backspace');
  await expect.poll(() => errors(container)).toEqual(['This is no address']);
  // The reset leaves the input empty and so invalid again, but the field is back to its state
  // before the first submit: neither valid nor invalid.
  find(container, 'form').reset();
  await expect.poll(() => errors(container)).toEqual([]);
  expect([field(container).dataset.valid, input.ariaInvalid]).toEqual([undefined, null]);
});

test('an error is back when a form that was busy can be used again', async () => {
  const page = (busy: boolean) => (
    <form>
      <FieldSet disabled={busy}>{mail}</FieldSet>
    </form>
  );
  const { container, update } = mount(page(false));
  // Unlike `submit()`, `requestSubmit()` validates the form first, as a press on a submit button
  // does.
  find(container, 'form').requestSubmit();
  await expect.poll(() => errors(container)).toEqual(['Please tell us']);
  // The browser doesn't validate controls of a disabled fieldset, so the error goes. It has to
  // return when the fieldset is enabled, without a new submit.
  update(page(true));
  await expect.poll(() => errors(container)).toEqual([]);
  update(page(false));
  await expect.poll(() => errors(container)).toEqual(['Please tell us']);
});

test('of several invalid fields the first takes the focus, and no bubble covers the errors', () => {
  const { container } = mount(
    <form>
      <Field>
        <input />
        <input required />
        <FieldError />
      </Field>
      <Field>
        <input required />
        <FieldError />
      </Field>
      <Field>
        <input required />
      </Field>
    </form>,
  );
  // The optional input of the first field isn't among these, so `invalid[0]` is the second input
  // of the page.
  const invalid = Array.from(container.querySelectorAll('input:required'));
  const prevented: boolean[] = [];
  for (const input of invalid) {
    // These listeners are added after the mount and record whether the event was already prevented
    // when it reached them. The last field has no `FieldError`, and its event is prevented all the
    // same.
    input.addEventListener('invalid', (event) => prevented.push(event.defaultPrevented));
  }
  find(container, 'form').requestSubmit();
  // Validation fires its events before `requestSubmit()` returns, so nothing needs to be polled.
  expect(prevented).toEqual([true, true, true]);
  expect(focused()).toBe(invalid[0]);
});

test('an error that shows keeps its id when one before it shows later', async () => {
  // `match={false}` keeps the first error away and `match={true}` shows it, while the one without
  // `match` shows because the field is invalid.
  const page = (earlier: boolean) => (
    <Field invalid>
      <input />
      <FieldError match={earlier}>Earlier</FieldError>
      <FieldError>Later</FieldError>
    </Field>
  );
  const { container, update } = mount(page(false));
  // Only `Later` is rendered at this point, so the first match is that one. If ids were given by
  // position, `Earlier` would take this id over after the update.
  const { id } = find(container, '[data-slot=field-error]');
  update(page(true));
  expect(find(container, `#${id}`).textContent).toBe('Later');
  // The description keeps the order in which the errors came to show, not the order in the
  // document.
  await expect
    .poll(() => heard(find(container, 'input')))
    .toMatchObject({ description: 'Later Earlier' });
});

test("the owner's word on the value comes before the browser's", async () => {
  // `invalid` has three values here: `true` and `false` are the owner's word, and `undefined`
  // leaves the matter to the browser.
  const page = (invalid?: boolean) => (
    <form>
      <Field invalid={invalid}>
        <input required />
        <FieldError match="valueMissing">Missing</FieldError>
        <FieldError match>Always</FieldError>
        <FieldError>Taken</FieldError>
      </Field>
    </form>
  );
  const { container, update } = mount(page(true));
  await expect.poll(() => find(container, 'input').ariaInvalid).toBe('true');
  // The input is empty, but `Missing` stays away: its flag belongs to the browser, which isn't
  // asked while the owner decides.
  expect(errors(container)).toEqual(['Always', 'Taken']);
  update(page(false));
  // With `false` even a refused submit brings out nothing but the error that matches
  // unconditionally.
  find(container, 'form').requestSubmit();
  await expect.poll(() => errors(container)).toEqual(['Always']);
  // The submit made under the owner's word doesn't count afterwards. It takes a new one before the
  // browser's errors show, and then all three do.
  update(page());
  await expect.poll(() => errors(container)).toEqual(['Always']);
  find(container, 'form').requestSubmit();
  await expect.poll(() => errors(container)).toEqual(['Missing', 'Always', 'Taken']);
});

test('a field looks after a control that comes late, and leaves what its author wrote', async () => {
  const page = (late: boolean) => (
    <Field name="city" disabled={late}>
      <FieldLabel>City</FieldLabel>
      <p id="hint">Where you live</p>
      {late && <input name="town" aria-describedby="hint" aria-labelledby="hint" disabled />}
      <FieldDescription>Any language</FieldDescription>
    </Field>
  );
  const { container, update } = mount(page(false));
  // The control appears only now, when the field and its label are long mounted, and the field
  // becomes disabled in the same update.
  update(page(true));
  const input = find(container, 'input');
  // The author's `aria-labelledby` wins over the label, so the name is the hint. Descriptions are
  // joined instead, with the author's first.
  await expect
    .poll(() => heard(input))
    .toMatchObject({ name: 'Where you live', description: 'Where you live Any language' });
  // The input keeps its own name `town` instead of `city`. The label still points at it, although
  // it doesn't name it.
  expect([input.name, find(container, 'label').control]).toEqual(['town', input]);
});

test("a control of the kit takes the field's words after its author's", async () => {
  const { container } = mount(
    <Field name="sound" disabled>
      <FieldLabel>Mute</FieldLabel>
      <p id="hint">For an hour.</p>
      <Checkbox
        id="mute"
        defaultChecked
        render={<button type="button" aria-describedby="hint" />}
      />
      <FieldDescription>Calls still ring.</FieldDescription>
    </Field>,
  );
  const box = find(container, '#mute');
  await expect
    .poll(() => heard(box))
    .toMatchObject({
      name: 'Mute',
      description: 'For an hour. Calls still ring.',
      disabled: true,
    });
  // The label belongs to the button that is pressed, while the field's name goes to the input
  // through which the value reaches a form.
  expect([find(container, 'label').control, find(container, 'input').name]).toEqual([box, 'sound']);
});

test('a control follows the ids of what names and describes it', async () => {
  const page = (id: string) => (
    <Field>
      <FieldLabel id={id}>City</FieldLabel>
      <input />
      <FieldDescription id={`${id}-about`}>Where you live</FieldDescription>
    </Field>
  );
  const { container, update } = mount(page('first'));
  const told = () => heard(find(container, 'input'));
  const words = { name: 'City', description: 'Where you live' };
  await expect.poll(told).toMatchObject(words);
  update(page('second'));
  await expect.poll(told).toMatchObject(words);
  // These ids change in the DOM without any render, so the references have to follow the elements
  // themselves and not just the props.
  find(container, 'label').id = 'third';
  find(container, 'p').id = 'third-about';
  await expect.poll(told).toMatchObject(words);
});

test('a fieldset names, describes and disables what it holds', async () => {
  const page = (described: boolean) => (
    <FieldSet disabled>
      <FieldLegend>Address</FieldLegend>
      {described && <FieldDescription>For letters</FieldDescription>}
      <FieldSet>
        <Field>
          <input />
          <FieldDescription>With number</FieldDescription>
        </Field>
      </FieldSet>
    </FieldSet>
  );
  const { container, update } = mount(page(true));
  const [outer, inner] = container.querySelectorAll('fieldset');
  await expect
    .poll(() => outer && heard(outer))
    .toMatchObject({ role: 'group', name: 'Address', description: 'For letters' });
  // The inner fieldset doesn't get the `disabled` attribute, as only the outer one was told.
  // `data-disabled` still marks it, and the field in it, as disabled from above.
  expect([inner?.disabled, inner?.dataset.disabled]).toEqual([false, '']);
  expect(field(container).dataset.disabled).toBe('');
  // A description belongs to the nearest field or fieldset around it, so `For letters` is no part
  // of what the input says.
  expect(await heard(find(container, 'input'))).toMatchObject({
    description: 'With number',
    disabled: true,
  });
  update(page(false));
  // The attribute has to go altogether and not keep the id of a paragraph that is gone.
  await expect.poll(() => outer?.getAttribute('aria-describedby')).toBeNull();
});

test('parts of a field may stand alone', () => {
  const { container } = mount(
    <>
      <FieldLabel>Label</FieldLabel>
      <FieldError>Never</FieldError>
      <FieldError match>Always</FieldError>
    </>,
  );
  // Without a field there is no validity to ask, so only the error with an unconditional `match`
  // is rendered.
  expect(container.textContent).toBe('LabelAlways');
});

test('a label names and presses what the platform would not', async () => {
  let pressed = 0;
  const count = () => pressed++;
  const page = (both: boolean) => (
    <>
      <Label htmlFor="box">Mute</Label>
      {both && (
        <Label id="also" htmlFor="box">
          sounds
        </Label>
      )}
      {/* biome-ignore lint/a11y: what a page may hold */}
      <div id="box" role="checkbox" aria-checked="false" onClick={count} />
    </>
  );
  // A `div` can't be labelled through `for` in HTML, so both the name and the press have to come
  // from the kit. Two labels are joined in document order.
  const { container, update } = mount(page(true));
  const box = find(container, '#box');
  await expect.poll(() => heard(box)).toMatchObject({ name: 'Mute sounds' });
  // Each of the two presses must count once. Pressing text twice would normally select a word,
  // hence the look at the selection.
  await press(find(container, 'label'), { times: 2 });
  expect([pressed, String(getSelection())]).toEqual([2, '']);
  update(page(false));
  await expect.poll(() => heard(box)).toMatchObject({ name: 'Mute' });
});
