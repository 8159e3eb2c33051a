/** A text field keeps the focus while its list is used, so that typing can go on. */
import { EDITABLE } from '#weftkit/core/foundation/forms/control.ts';
import { trusted } from '#weftkit/core/foundation/kernel/events.ts';
import { sourceOf } from '#weftkit/core/foundation/kernel/modality.ts';
import { composedClosest } from '#weftkit/core/foundation/platform/composed.ts';

/** For parts that are pressed while the field is in use. */
export const pressKeepsFocus = { pointerdown: keepFocus, mousedown: keepFocus };

/** Whether the person reached the field with the cursor of a screen reader, which needs real focus. */
export const opensIntoList = (event: Event | undefined) =>
  !!event && trusted(event) && sourceOf(event) === 'virtual';

function keepFocus(event: Event, { el }: { readonly el: HTMLElement }) {
  const target = event.composedPath()[0];
  const field = target instanceof Node && composedClosest(target, EDITABLE);
  // Another field in the list takes the focus when it's pressed.
  if (!field || field.contains(el)) event.preventDefault();
}
