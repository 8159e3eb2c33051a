import { on } from '#weftkit/core/foundation/kernel/events.ts';

/** Enter presses these, or opens what they choose from. */
const PRESSED =
  '[type=submit], [type=button], [type=reset], [type=image], [type=file], [type=color]';

/**
 * Keeps Enter in a popup's field from sending the form that its trigger stands in: whoever looks for an emoji
 * isn't done with the message.
 */
export const keepFromForm = (popup: Element) =>
  // The browser sends a form only after this event, when everybody has dealt with the key itself.
  on<EventTarget, string>(
    popup,
    'keypress',
    (event) => {
      const [field] = event.composedPath();
      if (!(event instanceof KeyboardEvent) || event.key !== 'Enter') return;
      if (!(field instanceof HTMLInputElement) || field.matches(PRESSED)) return;
      if (field.form && !popup.contains(field.form)) event.preventDefault();
    },
    true,
  );
