import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { createShared } from '#weftkit/core/foundation/platform/shared.ts';

type Form = HTMLFormElement | null | undefined;
type Waiting = { readonly form: () => Form; readonly run: () => void };

const waiting = new Set<Waiting>();

/** One listener for all that waits: a form may have hundreds of controls. */
const listenIn = createShared((root: Node) => {
  const hear = (event: Event) => {
    for (const { form, run } of waiting) if (event.target === form()) afterReset(event, run);
  };
  return on<EventTarget, string>(root, 'reset', hear, true);
});

/** Runs once the form has put its values back, unless somebody refused the reset. */
function afterReset(event: Event, run: () => void) {
  setTimeout(() => {
    if (!event.defaultPrevented) run();
  });
}

/** Runs `run` after each reset of a control's form, or of the one that `form` finds. */
export function onReset(
  control: Element & { readonly form?: HTMLFormElement | null },
  run: () => void,
  form: () => Form = () => control.form,
) {
  const entry = { form, run };
  waiting.add(entry);
  // A reset stays inside its shadow root, so the document wouldn't hear it.
  const leave = listenIn(control.getRootNode());
  return () => {
    waiting.delete(entry);
    leave();
  };
}

/** A value that its owner holds stays as they gave it; a default is what a reset goes back to. */
export const keepsValueOnReset = (value: unknown, defaultValue: unknown) =>
  value !== undefined && defaultValue === undefined;
