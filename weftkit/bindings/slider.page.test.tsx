/*
 * Tests the slider in a real browser, through pointer, keyboard, form and accessibility. A helper
 * component puts a slider of fixed size into a form, optionally holds its value, and writes
 * changes and commits into one list of strings, in order. The tests compare that list with what
 * the form would send and with which thumb has the focus. The last ones build their own trees, for
 * fields, shadow roots and a thumb without a slider.
 */
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { renderToString } from 'react-dom/server';
import { expect, onTestFinished, test } from 'vitest';
import { Field, FieldDescription, FieldLabel } from '#weftkit/bindings/field.tsx';
import {
  Slider,
  SliderControl,
  SliderIndicator,
  type SliderProps,
  SliderThumb,
  SliderTrack,
  SliderValue,
} from '#weftkit/bindings/slider.tsx';
import type { SliderNumbers } from '#weftkit/core/components/slider/slider-state.ts';
import { drag, hold, holdKey, press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find, placeHtml } from '#weftkit/testing/place.ts';
import { focused, heard } from '#weftkit/testing/questions.ts';

/**
 * Fixed so that tests can work out pixels: 200 of them for 0 to 100 makes 2 for each step of one,
 * with the middle of the track at y = 110.
 */
const LOOKS = { position: 'absolute', left: 100, top: 100, width: 200, height: 20 } as const;

type OwnedProps = SliderProps<SliderNumbers> & { held?: boolean; told?: string[]; dir?: string };

/** A slider of 200 pixels, whose owner may hold the value. */
function Owned({ held, told = [], defaultValue = 0, ...props }: OwnedProps) {
  // Kept up to date in either mode, but handed to the slider only when `held`; otherwise the
  // slider keeps its own value.
  const [value, setValue] = useState(defaultValue);
  // A single number makes one thumb, a list makes one for each entry.
  const thumbs = typeof defaultValue === 'number' ? [0] : defaultValue.map((_, index) => index);
  return (
    <form>
      <Slider<SliderNumbers>
        name="volume"
        {...props}
        {...(held ? { value } : { defaultValue })}
        onValueChange={(next, { reason, thumb }) => {
          // A list of values is joined by commas here, so a range reads like `step-key 0 0,80`.
          told.push(`${reason} ${thumb} ${next}`);
          setValue(next);
        }}
        onValueCommit={(next, { reason, thumb, source }) =>
          told.push(`commit ${reason} ${thumb} ${next} by ${source}`)
        }
      >
        <SliderControl style={LOOKS}>
          <SliderTrack style={{ height: 20 }}>
            <SliderIndicator />
            {thumbs.map((index) => (
              <SliderThumb
                key={index}
                index={index}
                aria-label={`Volume ${index}`}
                style={{ width: 10, height: 10 }}
              />
            ))}
          </SliderTrack>
        </SliderControl>
        <SliderValue />
      </Slider>
    </form>
  );
}

function mountSlider(props: OwnedProps) {
  // One array for the whole test: updates pass the same one, so the history goes on across them.
  const told: string[] = [];
  const { container, update } = mount(<Owned {...props} told={told} />);
  const form = find(container, 'form');
  return {
    container,
    told,
    form,
    // Lays the new props over the first ones, not over those of an earlier update.
    update: (next: OwnedProps) => update(<Owned {...props} {...next} told={told} />),
    // What the form would submit; several thumbs come as one entry, joined by slashes.
    sent: () => new FormData(form).get('volume'),
    thumbs: container.querySelectorAll<HTMLInputElement>('[type=range]'),
  };
}

/** Where a value from 0 to 100 lies. */
const at = (value: number) => ({ x: 100 + value * 2, y: 110 });

test.each([false, true])('a press on the track moves the thumb there (held: %s)', async (held) => {
  const { told, sent, thumbs } = mountSlider({ defaultValue: 60, held });
  await press(at(30));
  expect(told).toEqual(['track-press 0 30', 'commit track-press 0 30 by mouse']);
  expect([sent(), focused()]).toEqual(['30', thumbs[0]]);
  // The value 30 lies at x = 160, and a thumb 10 pixels wide around it begins at 155.
  expect(thumbs[0]?.parentElement?.getBoundingClientRect().x).toBe(155);
});

test.each([false, true])('a dragged thumb commits where it was left (held: %s)', async (held) => {
  const { told, sent, form } = mountSlider({ defaultValue: 40, held });
  const events: string[] = [];
  // Native events are heard on the form, which shows that they bubble out of the slider.
  for (const name of ['input', 'change']) form.addEventListener(name, () => events.push(name));
  // Grabbed a little beside its middle, the thumb keeps that distance.
  await drag(at(42), at(52), { steps: 1 });
  // The pointer takes the thumb 2 above its value of 40, so letting go at 52 gives 50.
  expect(told).toEqual(['drag 0 50', 'commit drag 0 50 by mouse']);
  expect(sent()).toBe('50');
  await expect.poll(() => events).toEqual(['input', 'change']);
});

test('thumbs keep apart, and of those on one another the direction picks one', async () => {
  const { told, sent } = mountSlider({ defaultValue: [20, 80], minStepsBetweenThumbs: 5 });
  await drag(at(20), at(90));
  // Five steps of one must remain below the other thumb at 80, so the drag towards 90 stops at 75.
  expect(sent()).toBe('75/80');
  // The dragged thumb still has the focus. End can't take it beyond 75, and Home brings it to 0.
  await pressKeys('End', 'Home');
  expect(sent()).toBe('0/80');

  const stacked = mountSlider({ defaultValue: [50, 50] });
  const [first, second] = stacked.thumbs;
  await press(at(50));
  // The press lands on the value that is already there, so it moves the focus but tells of
  // nothing.
  expect([stacked.told, focused()]).toEqual([[], first]);
  await drag(at(50), at(70));
  // The first thumb couldn't go right past its twin, so the drag goes to the second one.
  expect([stacked.sent(), focused()]).toEqual(['50/70', second]);
  // This is the list of the first slider, which the gestures on the second one must leave alone.
  expect(told.at(-1)).toBe('commit step-key 0 0,80 by keyboard');
});

test('a held key changes with each repeat and commits once', async () => {
  const { told, thumbs } = mountSlider({ defaultValue: 50, step: 5, held: true });
  thumbs[0]?.focus();
  const release = await holdKey('ArrowRight', 2);
  // The first press and two repeats make three changes, with no commit until the key is let go.
  expect(told).toEqual(['step-key 0 55', 'step-key 0 60', 'step-key 0 65']);
  await release();
  expect(told.slice(3)).toEqual(['commit step-key 0 65 by keyboard']);
});

test('a slider from right to left turns with the text', async () => {
  const { sent } = mountSlider({ defaultValue: 50, dir: 'rtl' });
  await press(at(20));
  // The place that means 20 from the left means 80 from the right.
  expect(sent()).toBe('80');
  await pressKeys('ArrowRight');
  // The right arrow points towards the start here, so it lowers the value.
  expect(sent()).toBe('79');
});

test('whoever disables a slider ends its drag', async () => {
  const { told, update, thumbs } = mountSlider({ defaultValue: 50 });
  const held = await hold(at(50));
  await held.moveTo(at(60));
  // Waits until the move has been reported, so that there is a change to commit when the slider is
  // disabled.
  await expect.poll(() => told).toEqual(['drag 0 60']);
  update({ disabled: true });
  // The commit has come by the time the update returns, while the pointer is still down.
  expect(told.at(-1)).toBe('commit drag 0 60 by mouse');
  await held.moveTo(at(70));
  await held.release();
  await press(at(10));
  // Two entries in all, the drag and its commit: nothing done after the disabling adds another.
  expect([told.length, thumbs[0]?.disabled]).toEqual([2, true]);
});

test('a read-only slider takes the focus and the keys, but no change', async () => {
  const { told, thumbs } = mountSlider({ defaultValue: 50, readOnly: true });
  thumbs[0]?.focus();
  await pressKeys('ArrowRight');
  await press(at(10));
  expect([told, thumbs[0]?.value]).toEqual([[], '50']);
});

test('a screen reader hears the value as text, and moves it within the bounds', async () => {
  const { told, thumbs, container } = mountSlider({
    defaultValue: [0.25, 0.5],
    max: 1,
    step: 0.01,
    format: { style: 'percent' },
    locale: 'en-US',
  });
  const [first] = thumbs;
  if (!first) throw new Error('No thumb');
  // The first thumb's maximum is where the second one stands, not the slider's own.
  expect(await heard(first)).toMatchObject({ role: 'slider', name: 'Volume 0', valuemax: 0.5 });
  expect(first.ariaValueText).toBe('25%');
  expect(find(container, 'output').textContent).toBe('25% – 50%');

  // Assistive technology changes the native input itself.
  first.valueAsNumber = 0.3;
  // Setting a value by script fires no event, so the test sends the one that would follow a real
  // adjustment.
  first.dispatchEvent(new Event('input', { bubbles: true }));
  // There is no release to wait for, so the change and its commit come from the same event.
  expect(told).toEqual([
    'accessibility-adjust 0 0.3,0.5',
    'commit accessibility-adjust 0 0.3,0.5 by programmatic',
  ]);
  // The bound works the other way too: the second thumb may not go below the first.
  expect(thumbs[1]?.min).toBe('0.3');
});

test('a reset goes back to the default, and no further than the range', async () => {
  const { form, sent, thumbs, update } = mountSlider({ defaultValue: [80, 20, 150] });
  // The default is put in order, and 150 is cut to the maximum of 100.
  expect(sent()).toBe('20/80/100');
  thumbs[0]?.focus();
  await pressKeys('PageUp');
  // PageUp goes 10 further, where an arrow goes one step.
  expect(sent()).toBe('30/80/100');
  form.reset();
  await expect.poll(sent).toBe('20/80/100');
  expect(thumbs[0]?.value).toBe('20');
  update({ max: 50 });
  // Both 80 and 100 are cut to the new maximum, so two thumbs now share 50.
  expect(sent()).toBe('20/50/50');
});

test('a field names one thumb, or the group of several', async () => {
  // The explicit `undefined` replaces the helper's own name, leaving the field's name to be sent.
  const inField = (name: string, numbers: SliderNumbers) => (
    <Field name={name}>
      <FieldLabel>{name}</FieldLabel>
      <Owned name={undefined} defaultValue={numbers} />
    </Field>
  );
  const { container } = mount(
    <>
      {inField('volume', 30)}
      {inField('price', [20, 80])}
    </>,
  );
  const [volume, price] = container.querySelectorAll('label');
  // In document order, the second input found is the first thumb of the price range.
  const [single, first] = container.querySelectorAll('[type=range]');
  const range = container.querySelectorAll('[data-slot=slider]')[1];
  if (!volume || !price || !single || !range) throw new Error('Parts are missing');

  expect(await heard(single)).toMatchObject({ role: 'slider', name: 'volume' });
  expect(await heard(range)).toMatchObject({ role: 'group', name: 'price' });
  await press(volume);
  expect(focused()).toBe(single);
  await press(price);
  // The label of a group leads to its first thumb.
  expect(focused()).toBe(first);
  const forms = [...container.querySelectorAll('form')];
  expect(forms.map((form) => [...new FormData(form)])).toEqual([
    [['volume', '30']],
    [['price', '20/80']],
  ]);
});

test("a thumb's input follows what its owner says of it, and keeps what the field says", async () => {
  // The thumb describes itself by one text and the field adds another; the input has to end up
  // with both.
  const inField = (thumb: { 'aria-label': string; children: string }, disabled = false) => (
    <Field disabled={disabled}>
      <Slider defaultValue={30}>
        <SliderControl>
          <SliderTrack>
            <SliderThumb aria-describedby="own" {...thumb} />
          </SliderTrack>
        </SliderControl>
      </Slider>
      <FieldDescription id="fields">How loud it is</FieldDescription>
      <span id="own">For you alone</span>
    </Field>
  );
  const { container, update } = mount(inField({ 'aria-label': 'Volume', children: 'low' }));
  const input = find(container, 'input');
  expect(await heard(input)).toMatchObject({ name: 'Volume', value: 30 });
  update(inField({ 'aria-label': 'Loudness', children: 'high' }));
  input.focus();
  await pressKeys('ArrowRight');
  // The thumb's own description is read before the field's.
  expect(await heard(input)).toMatchObject({
    name: 'Loudness',
    value: 31,
    description: 'For you alone How loud it is',
  });
  expect(find(container, '[data-slot=slider-thumb]').textContent).toBe('high');
  // Goes back to enabled as well, since an input that stayed disabled would pass the first half.
  for (const disabled of [true, false]) {
    update(inField({ 'aria-label': 'Loudness', children: 'high' }, disabled));
    expect(input.disabled).toBe(disabled);
  }
});

// Stylesheets of a page don't reach into a shadow root, so the same looks are checked in both
// places.
test.each(['page', 'shadow root'])("a thumb's input lies over it unseen in a %s", (where) => {
  const page = placeHtml('');
  const place = where === 'page' ? page : page.attachShadow({ mode: 'open' });
  const root = createRoot(place);
  onTestFinished(() => flushSync(() => root.unmount()));
  // Rendered synchronously, so the elements can be measured on the next lines.
  flushSync(() => root.render(<Owned orientation="vertical" />));
  const input = find(place, '[type=range]');
  const thumb = find(place, '[data-slot=slider-thumb]');
  expect(input.getBoundingClientRect()).toEqual(thumb.getBoundingClientRect());
  expect(getComputedStyle(input)).toMatchObject({
    opacity: '0',
    pointerEvents: 'none',
    writingMode: 'vertical-lr',
  });
});

test('a thumb alone makes no sense', () => {
  // Rendering to a string passes the error straight to the caller, so no error boundary is needed
  // to see it.
  expect(() => renderToString(<SliderThumb />)).toThrow(
    'SliderThumb must be used inside <Slider>.',
  );
});
