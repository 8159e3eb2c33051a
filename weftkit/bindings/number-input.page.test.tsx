/*
 * Drives a NumberInput with keys, typing, wheel and pointers, and checks what it shows, what its
 * form would send and what its owner hears. Owned writes down each change and commit as one line
 * of text, so a test can compare reasons, numbers and their order at once. mountNumber puts the
 * focus in the control first, which is why tests can type right away; those about the focus itself
 * blur it again.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import {
  NumberInput,
  NumberInputControl,
  NumberInputDecrement,
  NumberInputGroup,
  NumberInputIncrement,
  type NumberInputProps,
  NumberInputScrubArea,
  NumberInputScrubAreaCursor,
} from '#weftkit/bindings/number-input.tsx';
import type { numberInput } from '#weftkit/core/components/number-input/number-input.ts';
import { createController } from '#weftkit/core/foundation/kernel/controller.ts';
import {
  drag,
  hold,
  holdKey,
  press,
  pressKeys,
  turnWheel,
  type,
  typeThroughInputMethod,
} from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused } from '#weftkit/testing/questions.ts';

type OwnedProps = NumberInputProps & { held?: boolean; told?: string[]; sent?: unknown[] };

/** A number input with all its parts, whose owner may hold the value. */
function Owned({ held, told = [], sent = [], defaultValue = null, ...props }: OwnedProps) {
  // The state is kept in both modes, but goes back into the input only when held; otherwise the
  // input keeps its own value and this is just a record.
  const [value, setValue] = useState(defaultValue);
  return (
    <form
      lang="en"
      onSubmit={(event) => {
        event.preventDefault();
        sent.push(new FormData(event.currentTarget).get('amount'));
      }}
    >
      <NumberInput
        name="amount"
        {...props}
        {...(held ? { value } : { defaultValue })}
        onValueChange={(next, { reason }) => {
          told.push(`${reason} ${next}`);
          setValue(next);
        }}
        onValueCommit={(next, { reason, source }) =>
          told.push(`commit ${reason} ${next} by ${source}`)
        }
      >
        <NumberInputScrubArea style={{ width: 100, height: 20 }}>Amount</NumberInputScrubArea>
        <NumberInputScrubAreaCursor />
        <NumberInputGroup>
          <NumberInputDecrement>-</NumberInputDecrement>
          <NumberInputControl aria-label="Amount" />
          <NumberInputIncrement>+</NumberInputIncrement>
        </NumberInputGroup>
      </NumberInput>
    </form>
  );
}

/** The input with the focus in its control. */
function mountNumber(props: OwnedProps) {
  const told: string[] = [];
  const { container, update } = mount(<Owned {...props} told={told} />);
  const form = find(container, 'form');
  const control = find(container, 'input');
  control.focus();
  return {
    container,
    control,
    form,
    told,
    update: (next: OwnedProps) => update(<Owned {...props} {...next} told={told} />),
    sent: () => new FormData(form).get('amount'),
  };
}

// Steps land on a grid that starts at min: with step 5, 7 goes up to 10 and down to 5. Shift takes
// ten steps (10 + 50 = 60), Alt a tenth of one (10 + 0.5), and PageDown ten as well. From no
// number, ArrowUp gives 1, and with min 20 even ArrowDown gives 20. End stops at 9, the last of 0,
// 3, 6, 9 within max 10. Home without a min, and Shift+Home, leave the number alone. A percent
// steps by 0.01.
test.each([
  { keys: 'ArrowUp', from: 7, given: { min: 0, step: 5 }, to: '10' },
  { keys: 'ArrowDown', from: 7, given: { min: 0, step: 5 }, to: '5' },
  { keys: 'Shift+ArrowUp', from: 10, given: { min: 0, step: 5 }, to: '60' },
  { keys: 'Alt+ArrowUp', from: 10, given: { min: 0, step: 5 }, to: '10.5' },
  { keys: 'PageDown', from: 10, given: {}, to: '0' },
  { keys: 'ArrowUp', from: null, given: {}, to: '1' },
  { keys: 'ArrowDown', from: null, given: {}, to: '-1' },
  { keys: 'ArrowDown', from: null, given: { min: 20, step: 20 }, to: '20' },
  { keys: 'Home', from: 5, given: {}, to: '5' },
  { keys: 'Home', from: 5, given: { min: 0 }, to: '0' },
  { keys: 'Shift+Home', from: 5, given: { min: 0 }, to: '5' },
  { keys: 'End', from: 5, given: { min: 0, max: 10, step: 3 }, to: '9' },
  { keys: 'ArrowUp', from: 0.25, given: { format: { style: 'percent' } }, to: '26%' },
  { keys: 'ArrowUp', from: 5, given: { readOnly: true }, to: '5' },
] as const)('$keys from $from in $given shows $to', async ({ keys, from, given, to }) => {
  const { control } = mountNumber({ defaultValue: from, ...given });
  await pressKeys(keys);
  expect(control.value).toBe(to);
});

// German writes the comma before decimals and the dot between thousands, while the form gets plain
// notation. With the default step of 1, 1,5 settles on 2; letters are dropped, and so is the minus
// when min is 0, which turns -7 into 7. A lone minus is no number and sends an empty text.
test.each([
  { typed: '1.234,5', given: { step: 0.1 }, shown: '1.234,5', sent: '1234.5' },
  { typed: '1,5', given: {}, shown: '2', sent: '2' },
  { typed: '12', given: { max: 10 }, shown: '10', sent: '10' },
  { typed: 'a-7x', given: {}, shown: '-7', sent: '-7' },
  { typed: '-7', given: { min: 0 }, shown: '7', sent: '7' },
  { typed: '-', given: {}, shown: '', sent: '' },
])('"$typed" in German and $given is $sent', async ({ typed, given, shown, sent }) => {
  const input = mountNumber({ locale: 'de-DE', ...given });
  await type(typed);
  await pressKeys('Enter');
  expect([input.control.value, input.sent()]).toEqual([shown, sent]);
});

test('a Japanese keyboard writes numbers, too', async () => {
  const { control, sent } = mountNumber({ defaultValue: 3, locale: 'ja-JP' });
  await pressKeys('Control+a');
  // The full-width digits are read as 12; the word typed after them holds no digit and leaves the
  // number as it was.
  await typeThroughInputMethod(['１', '１２'], '１２');
  expect(sent()).toBe('12');
  await typeThroughInputMethod(['にほ'], '日本');
  control.blur();
  expect([control.value, sent()]).toEqual(['12', '12']);
});

test.each([false, true])(
  'the value follows what is typed, and commits once (held: %s)',
  async (held) => {
    const { control, told } = mountNumber({ max: 10, step: 0.01, held });
    await type('1.50');
    expect(control.value).toBe('1.50');
    // Four characters make two changes, since the dot and the last zero leave the number as it
    // was.
    expect(told).toEqual(['input-change 1', 'input-change 1.5']);
    await pressKeys('Control+a');
    await type('12');
    // 12 is over the max, so it isn't told; the blur then settles on 10 and commits that.
    expect(told.slice(2)).toEqual(['input-change 1']);
    control.blur();
    expect(told.slice(3)).toEqual(['input-commit 10', 'commit input-commit 10 by keyboard']);
    await expect.poll(() => control.value).toBe('10');
    control.focus();
    control.blur();
    expect(told.length).toBe(5);
  },
);

test.each([false, true])('Enter sends the number that it settles on (held: %s)', async (held) => {
  const sent: unknown[] = [];
  mountNumber({ held, sent });
  await type('1.5');
  await pressKeys('Enter');
  // 1.5 is off the grid of step 1, and 2 must be in the form before the submit handler reads it,
  // also when the owner holds the value.
  expect(sent).toEqual(['2']);
});

test('an emptied input holds no number', async () => {
  const { told, sent } = mountNumber({ defaultValue: 5 });
  await pressKeys('Control+a', 'Backspace', 'Enter');
  // Backspace has told the change already, so Enter adds just the commit, under the reason of that
  // change.
  expect(told).toEqual(['input-change null', 'commit input-change null by keyboard']);
  expect(sent()).toBe('');
});

test('a held key commits when it goes up, and tells the form of each step', async () => {
  const { told, form } = mountNumber({ defaultValue: 5 });
  const events: string[] = [];
  for (const name of ['input', 'change']) form.addEventListener(name, () => events.push(name));
  // The first press and one repeat make two steps; the commit waits for the key to go up.
  const release = await holdKey('ArrowUp', 1);
  expect(told).toEqual(['step-key 6', 'step-key 7']);
  await release();
  expect(told.slice(2)).toEqual(['commit step-key 7 by keyboard']);
  await expect.poll(() => events).toEqual(['input', 'input', 'change']);
});

test('the wheel steps only in a focused input that wants it', async () => {
  const { control, told, update } = mountNumber({ defaultValue: 5 });
  // First the focus is there but not the wheel option, then the option but not the focus; neither
  // turn may step.
  await turnWheel(control, { y: -100 });
  update({ wheel: true });
  control.blur();
  await turnWheel(control, { y: -100 });
  expect(told).toEqual([]);

  control.focus();
  // One turn, however busy the machine is.
  const notch = { deltaY: -100, bubbles: true, cancelable: true };
  for (let turned = 0; turned < 3; turned++) control.dispatchEvent(new WheelEvent('wheel', notch));
  expect(told).toEqual(['wheel 6', 'wheel 7', 'wheel 8']);
  await expect.poll(() => told.slice(3)).toEqual(['commit wheel 8 by programmatic']);
});

test('a held button steps up to the bound, and commits when it is let go', async () => {
  const { container, control, told } = mountNumber({ defaultValue: 8, max: 10 });
  const button = find(container, '[data-slot=number-input-increment]');
  control.blur();
  const held = await hold(button);
  await expect.poll(() => told).toEqual(['increment-press 9', 'increment-press 10']);
  expect(focused()).toBe(control);
  // The button is disabled while it is still held down, yet letting go must commit.
  await expect.poll(() => button.matches('[data-at-bound]:disabled')).toBe(true);
  await held.release();
  expect(told.slice(2)).toEqual(['commit increment-press 10 by mouse']);
  await press(button);
  expect(told.length).toBe(3);
});

test('a tap steps once, and so does a click that no pointer made', async () => {
  const { container, told } = mountNumber({ defaultValue: 8 });
  const button = find(container, '[data-slot=number-input-decrement]');
  await press(button, { by: 'touch' });
  // No pointer goes with this click, so it must step by itself; the click that follows a touch
  // must not step a second time.
  button.click();
  expect(told).toEqual([
    'decrement-press 7',
    'commit decrement-press 7 by touch',
    'decrement-press 6',
    'commit decrement-press 6 by programmatic',
  ]);
});

test('dragging the label scrubs, pressing it selects the number', async () => {
  const { container, control, told } = mountNumber({ defaultValue: 50 });
  const area = find(container, '[data-slot=number-input-scrub-area]');
  const { x, y } = area.getBoundingClientRect();
  const start = { x: x + 20, y: y + 10 };
  control.blur();
  await press(area);
  expect([focused(), control.selectionEnd]).toEqual([control, 2]);

  // One move of nine pixels takes 50 to 54, so a step needs more than one pixel.
  await drag(start, { x: start.x + 9, y: start.y }, { steps: 1, by: 'touch' });
  expect(told).toEqual(['scrub 54', 'commit scrub 54 by touch']);
});

test('a locked pointer scrubs with a cursor of its own', async () => {
  const { container, told } = mountNumber({ defaultValue: 50 });
  const area = find(container, '[data-slot=number-input-scrub-area]');
  const held = await hold(area);
  await held.moveBy(10, 0);
  // The lock comes after the first move, so the test waits for it before it moves on; the release
  // must give the pointer back and remove the cursor.
  await expect.poll(() => document.pointerLockElement).toBe(area);
  await held.moveBy(10, 0);
  const cursor = () => container.querySelector('[data-slot=number-input-scrub-area-cursor]');
  await expect.poll(() => cursor()?.getAttribute('style')).toMatch(/translate: .*px/);
  await held.release();
  await expect.poll(() => document.pointerLockElement).toBeNull();
  expect([cursor(), told.at(-1)]).toEqual([null, expect.stringMatching(/^commit scrub/)]);
});

test('a reset, another language and another value are shown at once', async () => {
  const { control, form, update } = mountNumber({ defaultValue: 1234.5, step: 0.1 });
  expect(control.value).toBe('1,234.5');
  await type('6');
  update({ locale: 'de-DE' });
  // While the typed text is unsettled, another locale doesn't rewrite it; the reset then shows the
  // default value the German way.
  expect(control.value).toBe('1,234.56');
  form.reset();
  await expect.poll(() => control.value).toBe('1.234,5');
  update({ locale: 'fr-FR' });
  expect(control.value).toBe('1\u202f234,5');
});

test('code steps at once, and keeps to the grid', () => {
  const controller = createController<ReturnType<typeof numberInput>['api']>();
  const { control, told } = mountNumber({ controller, defaultValue: 5, max: 20, step: 5 });
  // From 5, one step gives 10; a large one would be 50 more and stops at 20, where a further step
  // returns false and tells nothing.
  expect([controller.increment(), controller.increment({ large: true })]).toEqual([true, true]);
  expect(controller.increment()).toBe(false);
  expect(told).toEqual([
    'imperative 10',
    'commit imperative 10 by programmatic',
    'imperative 20',
    'commit imperative 20 by programmatic',
  ]);
  controller.setValue(7);
  expect(control.value).toBe('5');
});

test('a number that was there before the component counts', async () => {
  const controller = createController<ReturnType<typeof numberInput>['api']>();
  // Plays the part of text that was in the control before the component took over, such as what a
  // visitor typed into a server-rendered page.
  const fill = (control: HTMLInputElement | null) => {
    if (control && !control.value) control.value = '1.234,5';
  };
  const { container } = mount(
    <div lang="de">
      <NumberInput controller={controller}>
        <NumberInputControl ref={fill} />
      </NumberInput>
    </div>,
  );
  // The lang of the div makes this 1234.5, which the step of 1 rounds to 1235.
  expect([controller.getValue(), find(container, 'input').value]).toEqual([1235, '1.235']);
});
