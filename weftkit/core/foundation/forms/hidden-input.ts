/**
 * Native inputs that nobody sees. Through them, controls made of other elements take part in forms:
 * they submit, reset, validate and autofill.
 */

import { watchFieldsets } from '#weftkit/core/foundation/forms/disabled.ts';
import { isLabelable, labelledBy, labelsOf } from '#weftkit/core/foundation/forms/labels.ts';
import { onReset } from '#weftkit/core/foundation/forms/reset.ts';
import { on, trusted } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';
import { enforceHidden, styleScopeOf } from '#weftkit/core/foundation/kernel/styles.ts';

type Input = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

type FormControl = {
  /** The form was reset: the control goes back to its initial value. */
  reset(): void;
  /** The browser focuses the input, as it does with the first invalid one; the control takes over. */
  focus(): void;
  /** Whether a fieldset disables the control. */
  disabled(disabled: boolean): void;
};

type Bound = FormControl & { subscribe(listener: () => void): () => void };

/** What keeps a hidden input from everybody but the form. */
export const hiddenInputAttrs: Attributes = {
  'aria-hidden': 'true',
  tabindex: '-1',
  'data-form-only': '',
};

/** Joins an input to its control. `write` puts the control's value back into the input. */
export function associate(input: Input, control: FormControl & { write(): void }) {
  enforceHidden(styleScopeOf(input));
  const releases = [
    onReset(input, () => {
      control.reset();
      control.write();
    }),
    on(input, 'focus', () => control.focus()),
    watchFieldsets(input, (disabled) => control.disabled(disabled)),
  ];
  return joinReleases(releases);
}

/** For controls that are checked or not. */
export function bindHiddenInput(
  input: HTMLInputElement,
  options: Bound & {
    checked(): boolean;
    indeterminate?(): boolean;
    /** The element that people see and use. */
    control?(): HTMLElement | undefined;
    /** Does what a press on the control does. */
    activate?(event: Event): void;
  },
) {
  const write = () => {
    const checked = options.checked();
    const indeterminate = options.indeterminate?.() ?? false;
    if (input.checked !== checked) input.checked = checked;
    if (input.indeterminate !== indeterminate) input.indeterminate = indeterminate;
  };
  /** Only a control that no native label can name or press needs the input's labels. */
  const unlabelable = () => {
    const control = options.control?.();
    return control && !isLabelable(control) ? control : undefined;
  };

  let unlabel: (() => void) | undefined;
  let bound = true;
  write();
  queueMicrotask(() => {
    const control = unlabelable();
    if (bound && control) unlabel = labelledBy(control, () => labelsOf(input));
  });
  const releases = [
    () => {
      bound = false;
      unlabel?.();
    },
    options.subscribe(write),
    associate(input, { ...options, write }),
    on(input, 'click', (event) => {
      const control = unlabelable();
      if (!control) return;
      event.preventDefault();
      control.focus();
      options.activate?.(event);
      // A prevented click puts the input back to what it was before, whatever was written since.
      setTimeout(() => bound && write());
    }),
  ];
  return joinReleases(releases);
}

/** For controls whose value is a text. */
export function bindValueInput(
  input: Input,
  options: Bound & {
    value(): string;
    /** The browser filled the input; the control takes the text over. */
    autofill?(text: string): void;
  },
) {
  const write = () => {
    const value = options.value();
    if (input.value !== value) input.value = value;
  };
  write();
  const releases = [
    options.subscribe(write),
    associate(input, { ...options, write }),
    on(input, 'change', (event) => {
      if (!trusted(event) || input.value === options.value()) return;
      options.autofill?.(input.value);
      write();
    }),
  ];
  return joinReleases(releases);
}
