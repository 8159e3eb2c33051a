/*
 * Holds the operations of a number field, whose state has both a value and the text that shows it.
 * Typing changes the text first and the value only when the text reads as a number in range, while
 * steps by key, wheel, button or scrubbing change the value and then rewrite the text. Changes go
 * through one value run, and `commit` ends it, so a held key or a turning wheel counts as one
 * change. `edited` tells typed text from text made of the value.
 */
import {
  allowed,
  canStep,
  displayText,
  mayBecomeNumber,
  type NumberInputOptions,
  type NumberInputState,
  notationOf,
  readText,
  stepped,
} from '#weftkit/core/components/number-input/number-input-state.ts';
import { createScrub } from '#weftkit/core/components/number-input/scrub.ts';
import { bindRepeatPresses } from '#weftkit/core/foundation/direct-manipulation/repeat.ts';
import { createDragSession } from '#weftkit/core/foundation/drag-and-drop/drag-session.ts';
import { isLocked } from '#weftkit/core/foundation/forms/control-state.ts';
import { keepsValueOnReset, onReset } from '#weftkit/core/foundation/forms/reset.ts';
import { dispatchChange } from '#weftkit/core/foundation/forms/submit.ts';
import { takeTypedText } from '#weftkit/core/foundation/forms/typed-text.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { stepFromKey, stepSize } from '#weftkit/core/foundation/number/keys.ts';
import { maxOnGrid, type StepMove } from '#weftkit/core/foundation/number/steps.ts';
import { createValueRun } from '#weftkit/core/foundation/number/value-run.ts';
import { isIOS } from '#weftkit/core/foundation/platform/platform.ts';
import { bindPageLocale } from '#weftkit/core/foundation/text/locale.ts';

// A turning wheel says nothing when it stops.
const WHEEL_END_MS = 300;

type Given = Partial<GivenDetails>;
type Direction = StepMove['direction'];

export function createNumberInputApi(
  context: PrimitiveContext<NumberInputOptions, NumberInputState>,
) {
  const { store, options, element } = context;
  const formInput = () => element('hidden-input');
  const run = createValueRun<number | null>(context, formInput);
  const drag = createDragSession(context.onDestroy);
  /** Whether somebody typed since the text was last made of the value. */
  let edited = false;
  let wheelEnd: ReturnType<typeof setTimeout> | undefined;
  context.onDestroy(() => clearTimeout(wheelEnd));

  // Discards whatever was typed. `edited` is cleared first, so that subscribers to the new text
  // already see it as unedited.
  const show = () => {
    edited = false;
    store.set({ text: displayText(store.get()) });
  };
  followValue(context, () => edited);

  /** A change that isn't typed: the text follows, and the form hears of it. */
  function assign(value: number | null, details: GivenDetails) {
    const accepted = run.step(value, details);
    // Runs even when the owner refused the value, so the text falls back to the value that is
    // really held.
    show();
    if (accepted) dispatchChange(formInput(), ['input']);
    return accepted;
  }

  // Gives false without starting a run when `canStep` says no, so callers can take the result as
  // "the value moved".
  function step(steps: number, size: StepMove['size'], details: GivenDetails) {
    const state = store.get();
    return canStep(state, steps, size) && assign(stepped(state, steps, size), details);
  }

  // The timer goes first, or a wheel turn just before would end a later run too early.
  function commit(event?: Event) {
    clearTimeout(wheelEnd);
    run.end(event);
  }

  // Doesn't touch the text: `followValue` rewrites it once the value in the store changes. Null
  // means no number and skips `allowed`.
  function setValue(value: number | null, { reason = 'imperative', event }: Given = {}) {
    return run.change(value === null ? null : allowed(value, store.get()), { reason, event });
  }

  // Each call is a whole change of its own: it steps once and commits at once, unlike held keys
  // and buttons, which commit when they are let go.
  const stepAtOnce =
    (direction: Direction) =>
    ({ reason = 'imperative', event, large }: Given & { readonly large?: boolean } = {}) => {
      const changed = step(direction, large ? 'large' : 'step', { reason, event });
      commit(event);
      return changed;
    };
  const increment = stepAtOnce(1);
  const decrement = stepAtOnce(-1);

  const control = () => element('control') as HTMLInputElement | undefined;
  const focus = () => control()?.focus({ preventScroll: true });
  const focusAndSelect = () => {
    focus();
    control()?.select();
  };

  // The text is stored before it is read, because `readText` works on the state.
  function type(text: string, event?: Event) {
    edited = true;
    store.set({ text });
    const { min, max } = store.get();
    const read = readText(store.get());
    // Text that can't be read or is out of range stays visible without changing the value. With a
    // min of 10, the "2" on the way to "25" is skipped and 25 is then taken. Null has no range to
    // be checked against.
    if (read === undefined || (read !== null && (read < min || read > max))) return;
    run.step(read, { reason: 'input-change', event });
  }

  function commitText(event?: Event) {
    const state = store.get();
    if (isLocked(state)) return;
    // Untouched text isn't read back, so leaving the field can't change a value that its display
    // shows only in part. An unreadable text also ends as undefined, and `show` then brings back
    // the last value.
    const read = edited ? readText(state) : undefined;
    const value = typeof read === 'number' ? allowed(read, state) : read;
    if (value !== undefined) run.step(value, { reason: 'input-commit', event });
    show();
    commit(event);
  }

  function toBound(bound: 'min' | 'max', event: KeyboardEvent) {
    const state = store.get();
    const value = bound === 'min' ? state.min : maxOnGrid(state);
    // With other keys, or without a bound, it's the caret that moves.
    if (event.altKey || event.shiftKey || !Number.isFinite(value) || isLocked(state)) return;
    event.preventDefault();
    assign(value, { reason: 'step-key', event });
  }

  function wheel(event: WheelEvent, input: HTMLInputElement) {
    const { deltaX, deltaY, ctrlKey, defaultPrevented } = event;
    // An unfocused field lets the page scroll past beneath the pointer, and the wheel with Ctrl is
    // left for zooming.
    if (!store.get().wheel || defaultPrevented || ctrlKey || !input.matches(':focus')) return;
    // A mostly sideways turn isn't a step: a `deltaX` of 8 with a `deltaY` of 3 is ignored, while
    // 0 with -3 steps up by one.
    if (!deltaY || Math.abs(deltaX) > Math.abs(deltaY)) return;
    event.preventDefault();
    step(deltaY < 0 ? 1 : -1, stepSize(event), { reason: 'wheel', event });
    // Each turn restarts the wait, so the commit comes once, after the last one.
    clearTimeout(wheelEnd);
    wheelEnd = setTimeout(() => commit(event), WHEEL_END_MS);
  }

  function refuseLetters(event: InputEvent, input: HTMLInputElement) {
    const { inputType, data, isComposing } = event;
    if (isComposing || !inputType.startsWith('insert') || data === null) return;
    // Builds the text as it would be after the insertion. With "12", the caret after the 1 and an
    // "x" typed, it tests "1x2". A selection is left out, since the insertion replaces it, and
    // without a known caret the data goes at the end.
    const { value, selectionStart, selectionEnd } = input;
    const before = value.slice(0, selectionStart ?? value.length);
    const after = value.slice(selectionEnd ?? value.length);
    if (!mayBecomeNumber(store.get(), before + data + after)) event.preventDefault();
  }

  return {
    getValue: () => store.get().value,
    /** Tells whether the value changed. */
    setValue,
    increment,
    decrement,
    focus: () => control()?.focus(),

    internal: {
      settle: () => commit(),
      type,
      commitText,
      focusAndSelect,

      keydown(event: KeyboardEvent) {
        const { key, altKey, ctrlKey, metaKey } = event;
        // Enter isn't prevented, so the form can still be submitted, with the value already
        // committed.
        if (key === 'Enter') commitText(event);
        if (ctrlKey || metaKey) return;
        const move = stepFromKey(event, { arrows: 'vertical' });
        if (!move || (altKey && key.startsWith('Page'))) return;
        if ('bound' in move) {
          toBound(move.bound, event);
          return;
        }
        // Prevented even when no step is possible, so the caret doesn't jump once a bound is
        // reached.
        event.preventDefault();
        step(move.direction, move.size, { reason: 'step-key', event });
      },
      keyup(event: KeyboardEvent) {
        // Repeated keydowns of a held key share one run, which ends here. A run of typing has
        // another reason and stays open until `commitText`.
        if (run.reason() === 'step-key') commit(event);
      },

      bindControl(input: HTMLInputElement) {
        // Writes only a text that differs, so the input a person is typing in is left untouched.
        const write = () => {
          const { text } = store.get();
          if (input.value !== text) input.value = text;
        };
        store.set({ platform: platformOf() });
        // Must come before the first `write`, which would replace what the input already holds
        // with the text of the state. The locale is bound before `type`, since it can decide how
        // the text is read.
        takeTypedText(input, [store.get().text], (text) => {
          if (store.get().pageLocale === null) {
            bindPageLocale(input, (pageLocale) => store.set({ pageLocale }));
          }
          type(text);
          // Without focus there is no later blur to commit the text.
          if (!input.matches(':focus')) commitText();
        });
        write();
        // The wheel listener can't be passive, because `wheel` calls `preventDefault`.
        return joinReleases([
          store.subscribe(write),
          onReset(input, write),
          on(input, 'wheel', (event) => wheel(event, input), { passive: false }),
          on(input, 'beforeinput', (event) => refuseLetters(event, input)),
        ]);
      },

      bindButton: (button: HTMLElement, direction: Direction, isOff: () => boolean) =>
        bindRepeatPresses(button, {
          // The browser clicks a button whose keys are pressed.
          keys: [],
          disabled: isOff,
          onPress({ event, input }) {
            // Nothing happens for a press that isn't a pointer's or that the drag session doesn't
            // accept.
            if (!(event instanceof PointerEvent) || !drag.accepts(event)) return false;
            if (!canStep(store.get(), direction)) return false;
            event.preventDefault();
            // Only a mouse moves the focus to the input; with touch that could bring up the
            // on-screen keyboard.
            if (input === 'mouse') focus();
            return true;
          },
          onStep({ event }) {
            const { shiftKey } = event as PointerEvent;
            const details = { reason: reasonOf(direction), event };
            const changed = step(direction, shiftKey ? 'large' : 'step', details);
            // At 9 with a step of 1 and a max of 10, the step to 10 succeeds but no further one is
            // possible, so this gives false.
            return changed && canStep(store.get(), direction);
          },
          onEnd: ({ event }) => commit(event),
        }),

      /** A click that no pointer made. */
      clickButton(event: MouseEvent, direction: Direction, isOff = false) {
        // Clicks by pointer have a `detail` above zero and were already counted by `bindButton`;
        // without this check they would step twice.
        if (event.detail || isOff) return;
        const given = { reason: reasonOf(direction), event, large: event.shiftKey };
        if (direction > 0) increment(given);
        else decrement(given);
      },

      scrub: createScrub({ store, drag, step, commit, tap: focusAndSelect }),

      reset() {
        const { value, defaultValue } = options();
        if (keepsValueOnReset(value, defaultValue)) return;
        // Drops the unfinished run first, so the reset doesn't become part of it.
        run.drop();
        run.change(store.get().initial, { reason: 'reset' });
        // Needed when the value was already the initial one: nothing changes then, and an
        // unreadable typed text would stay.
        show();
      },
      restore(text: string) {
        const value = text ? Number(text) : null;
        // "12.5" restores 12.5 and an empty text restores null, while "abc" gives NaN and is
        // ignored.
        if (value === null || Number.isFinite(value)) setValue(value, { reason: 'restore' });
      },
      setFormDisabled: (formDisabled: boolean) => store.set({ formDisabled }),
    },
  };
}

const reasonOf = (direction: Direction) => (direction > 0 ? 'increment-press' : 'decrement-press');

function platformOf() {
  if (isIOS()) return 'ios';
  return /Android/.test(navigator.userAgent) ? 'android' : 'other';
}

/** Shows each new value and notation, but leaves a person their own way to write the same number. */
function followValue(
  { store }: PrimitiveContext<NumberInputOptions, NumberInputState>,
  isEdited: () => boolean,
) {
  let { value } = store.get();
  let notation = notationOf(store.get());
  store.subscribe(() => {
    const state = store.get();
    // If the value becomes 5 while the text says "5.0", the text already reads as 5 and is kept.
    const isNew = !Object.is(state.value, value) && readText(state) !== state.value;
    const nextNotation = notationOf(state);
    const readsOtherwise = nextNotation !== notation && !isEdited();
    // Recorded before the store is written below, because that write calls this subscriber again
    // and it would see the same change twice.
    value = state.value;
    notation = nextNotation;
    if (isNew || readsOtherwise) store.set({ text: displayText(state) });
  });
}
