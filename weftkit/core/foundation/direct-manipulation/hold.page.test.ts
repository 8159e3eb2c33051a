/*
 * Drives `bindHold` and `bindRepeatPresses` with pointer gestures and keys on a single button, and
 * checks what they report and in which order. `createHold` logs its callbacks into the same list
 * as the button's clicks, so a click that slips through after a hold shows up as an extra entry. A
 * delay is either out of reach or 20 ms, which decides between tap and hold without timing the
 * gesture itself.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { bindHold, type HoldOptions } from '#weftkit/core/foundation/direct-manipulation/hold.ts';
import { bindRepeatPresses } from '#weftkit/core/foundation/direct-manipulation/repeat.ts';
import { hold, holdKey, press, pressKeys } from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';

// Busy machines are slow to release a press, so what must not be reached is far away.
const NEVER = 60_000;
const SOON = 20;

/**
 * Without `touch-action: none` the browser could take a moving finger for a scroll and send a
 * pointercancel, which would end the press.
 */
function createButton() {
  const button = find(
    placeHtml('<button style="width: 60px; height: 60px; touch-action: none">+</button>'),
    'button',
  );
  const seen: string[] = [];
  button.addEventListener('click', () => seen.push('click'));
  return { button, seen };
}

function createHold(options: HoldOptions) {
  const { button, seen } = createButton();
  const unbind = bindHold(button, {
    onHold({ input, count }) {
      seen.push(`${input} ${count}`);
      // False at the third hold ends the repetition, so there is no fourth entry however long the
      // press lasts.
      return count < 3;
    },
    onEnd: ({ canceled }) => seen.push(canceled ? 'canceled' : 'end'),
    ...options,
  });
  return { button, seen, unbind };
}

test('a short press stays a click, by pointer and by key', async () => {
  const { button, seen } = createHold({ delay: NEVER });
  await press(button);
  await pressKeys('Space', 'Enter');
  // The end is told before the click. After a pointerup the browser clicks by itself; for a key,
  // `bindHold` calls `onEnd` first and then makes the click whose default it had prevented.
  expect(seen).toEqual(['end', 'click', 'end', 'click', 'end', 'click']);
});

test.each(['mouse', 'touch'] as const)(
  'a long press by %s holds, and clicks nothing',
  async (by) => {
    const { button, seen, unbind } = createHold({ delay: SOON, repeat: SOON });
    const held = await hold(button, { by });
    await expect.poll(() => seen).toHaveLength(3);
    expect(button.dataset).toMatchObject({ holding: '', held: '' });
    expect(button.style.getPropertyValue('--hold-delay')).toBe(`${SOON}ms`);
    await held.release();
    expect(seen).toEqual([`${by} 1`, `${by} 2`, `${by} 3`, 'end']);

    unbind();
    expect(button.getAttributeNames()).not.toContain('data-holding');
    expect(button.style.getPropertyValue('--hold-delay')).toBe('');
    await press(button);
    expect(seen.at(-1)).toBe('click');
  },
);

test.each(['mouse', 'touch'] as const)(
  'a %s that went on while the page stood still holds nothing',
  async (by) => {
    // Animation frames and `performance.now()` stay real, so the timer can be made due by hand
    // before the next frame runs.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    onTestFinished(() => void vi.useRealTimers());
    const { button, seen } = createHold({ delay: SOON });
    let pointerId = 0;
    button.addEventListener('pointerdown', (event) => {
      ({ pointerId } = event);
    });
    const held = await hold(button, { by });
    // The page hears of moves with its next picture.
    requestAnimationFrame(() => {
      // `buttons: 1` keeps the mouse from looking released, which would end the press instead of
      // canceling it. A move with another pointer id would be ignored.
      const move = { pointerId, clientX: 300, buttons: 1, bubbles: true };
      button.dispatchEvent(new PointerEvent('pointermove', move));
    });
    // Blocks the page for 100 ms, so that no frame runs, and then lets the delay elapse. A hold
    // made straight from the timer would log "mouse 1" before the waiting move could cancel the
    // press.
    const end = performance.now() + 5 * SOON;
    while (performance.now() < end);
    vi.advanceTimersByTime(SOON);
    await expect.poll(() => seen).toEqual(['canceled']);
    await held.release();
  },
);

test('a held key holds, and clicks nothing', async () => {
  const { button, seen } = createHold({ delay: SOON });
  button.focus();
  const release = await holdKey('Space', 2);
  await expect.poll(() => seen).toEqual(['keyboard 1']);
  await release();
  expect(seen).toEqual(['keyboard 1', 'end']);
});

test('wandering off, Escape and a lost focus cancel the press', async () => {
  const { button, seen } = createHold({ delay: NEVER });
  // Counted from here on, so the listeners that `bindHold` keeps while bound are left out, and
  // only those of the four presses must be gone at the end.
  const left = countLeftovers();
  const held = await hold(button);
  // Neither axis passes the tolerance of 10, but the distance is hypot(8, 8), about 11.3. Coming
  // back doesn't revive a canceled press.
  await held.moveBy(8, 8);
  await held.moveBy(-8, -8);
  await held.release();
  expect(seen.splice(0)).toEqual(['canceled']);

  const again = await hold(button);
  await pressKeys('Escape');
  expect(seen.splice(0)).toEqual(['canceled']);
  await again.release();

  const release = await holdKey('Enter');
  // Enter is still down when the press is called off, so its repeats and its keyup have to be
  // swallowed as well.
  await pressKeys('Escape');
  await release();
  expect(seen.splice(0)).toEqual(['canceled']);

  const last = await holdKey('Space');
  button.blur();
  await last();
  expect(seen).toEqual(['canceled']);
  await expect.poll(() => left().listeners).toBe(0);
});

test('a stepper repeats while the pointer is on it', async () => {
  const { button, seen } = createButton();
  let steps = 0;
  let ticks = 0;
  bindRepeatPresses(button, {
    delay: SOON,
    repeat: SOON,
    disabled() {
      // Each repeat asks this before it gets to the step, so `ticks` grows even while no step is
      // made.
      ticks++;
      return false;
    },
    onStep({ count }) {
      steps = count;
      return count < 100;
    },
    onEnd: ({ count }) => seen.push(count === steps ? 'end' : `${count} told, ${steps} made`),
  });

  const held = await hold(button);
  expect(steps).toBeGreaterThan(0);
  await expect.poll(() => steps).toBeGreaterThan(3);
  // This leaves the 60 pixel button, which pauses the steps but cancels nothing, as a stepper's
  // tolerance is infinite. At least four more ticks with `steps` unchanged tell a pause from a
  // stopped timer.
  await held.moveBy(200, 0);
  const pausedAt = { steps, ticks };
  await expect.poll(() => ticks).toBeGreaterThan(pausedAt.ticks + 3);
  expect(steps).toBe(pausedAt.steps);
  await held.moveBy(-200, 0);
  await expect.poll(() => steps).toBeGreaterThan(pausedAt.steps);
  await held.release();
  expect(seen).toEqual(['end']);
});

test('a stepper steps once for a tap, and not for a refused press', async () => {
  const { button } = createButton();
  const seen: string[] = [];
  let refuses = false;
  const refused = () => seen.push('refused');
  bindRepeatPresses(
    button,
    {
      delay: NEVER,
      onPress: () => !refuses,
      onStep: ({ event, input }) => {
        seen.push(`${input} ${event.type}`);
        return true;
      },
    },
    refused,
  );
  await press(button, { by: 'touch' });
  await press(button);
  refuses = true;
  await press(button);
  // A finger steps when it lifts, a mouse when it goes down, and a refused press only calls
  // `refused`.
  expect(seen).toEqual(['touch pointerup', 'mouse pointerdown', 'refused']);
});
