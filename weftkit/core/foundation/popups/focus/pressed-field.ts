import { EDITABLE } from '#weftkit/core/foundation/forms/control.ts';
import { moveFocus } from '#weftkit/core/foundation/kernel/modality.ts';
import { isTypingIn } from '#weftkit/core/foundation/kernel/typing.ts';
import { composedClosest } from '#weftkit/core/foundation/platform/composed.ts';

/**
 * Whoever presses into a text goes on writing there, though the press itself only closed a popup. Back on
 * the trigger, what they type would choose something.
 */
export function focusPressedField(press: Event | undefined) {
  const target = press?.composedPath()[0];
  const field = target instanceof Node && composedClosest(target, EDITABLE);
  if (field instanceof HTMLElement && isTypingIn(field)) moveFocus(field);
}
