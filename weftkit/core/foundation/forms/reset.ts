import { on } from '#weftkit/core/foundation/kernel/events.ts';

/** Runs once the form has put its values back, unless somebody refused the reset. */
export function afterReset(event: Event, run: () => void) {
  setTimeout(() => {
    if (!event.defaultPrevented) run();
  });
}

/** Runs `run` after each reset of the control's form. */
export function onReset(
  control: Element & { readonly form: HTMLFormElement | null },
  run: () => void,
) {
  // A reset stays inside its shadow root, so the document wouldn't hear it.
  const root: EventTarget = control.getRootNode();
  const heard = (event: Event) => {
    if (event.target === control.form) afterReset(event, run);
  };
  return on(root, 'reset', heard, true);
}

/** A value that its owner holds stays as they gave it; a default is what a reset goes back to. */
export const keepsValueOnReset = (value: unknown, defaultValue: unknown) =>
  value !== undefined && defaultValue === undefined;
