import { on } from '#weftkit/core/foundation/kernel/events.ts';
import type { Layer } from '#weftkit/core/foundation/popups/layers/layer.ts';
import { findLayer } from '#weftkit/core/foundation/popups/layers/layers.ts';

/** Hears forms of the method "dialog": as in the browser's own dialogs, they close the popup. */
export function watchDialogForms(
  layer: Layer,
  close: (event: SubmitEvent, returnValue: string | undefined) => void,
) {
  // At the root, so that the form's owner comes first and may prevent it.
  return on<EventTarget, string>(layer.el.getRootNode(), 'submit', (event) => {
    if (!(event instanceof SubmitEvent) || event.defaultPrevented) return;
    const { target: form, submitter } = event;
    if (!(form instanceof HTMLFormElement)) return;
    const method = submitter?.getAttribute('formmethod') ?? form.getAttribute('method');
    if (method?.toLowerCase() !== 'dialog' || findLayer(form) !== layer) return;
    event.preventDefault();
    close(event, submitter?.getAttribute('value') || undefined);
  });
}
