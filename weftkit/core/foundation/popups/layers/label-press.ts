import { on } from '#weftkit/core/foundation/kernel/events.ts';

/** What keeps a press from the label around it. */
const PRESSED_ITSELF = 'a[href], button, input, select, textarea, summary, label';

/**
 * Keeps what is pressed in a popup from the label that its trigger stands in: the browser would press the
 * trigger for it, and open again what has just closed.
 */
export const keepFromLabel = (popup: Element) =>
  on<EventTarget, string>(
    popup,
    'click',
    (click) => {
      const [target] = click.composedPath();
      const pressed = target instanceof Element ? target.closest(PRESSED_ITSELF) : null;
      if (pressed?.localName !== 'label' || popup.contains(pressed)) return;
      // Last of all: a press that was prevented counts as dealt with.
      const end = on<EventTarget, string>(window, 'click', (event) => {
        if (event === click) event.preventDefault();
      });
      setTimeout(end);
    },
    true,
  );
