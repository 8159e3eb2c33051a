/** When the focus returns from a popup that closed. */
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { activeElement, hasNoFocus } from '#weftkit/core/foundation/platform/composed.ts';
import { focusIsLost } from '#weftkit/core/foundation/popups/focus/focus-state.ts';
import { layerCount, openedSince } from '#weftkit/core/foundation/popups/layers/layers.ts';
import type { FocusReturn } from '#weftkit/core/foundation/popups/popup/popup-types.ts';

// Nobody holds a button down for longer because of a popup that is gone.
const PRESS_MS = 1000;

/** `giveBack` moves it; a second time without the caret, since the first place didn't last. */
export function returnFocus(
  mode: FocusReturn,
  popup: HTMLElement,
  giveBack: (keepsCaret: boolean) => void,
) {
  const doc = popup.ownerDocument;
  const count = layerCount();
  const giveBackToStay = () => {
    giveBack(true);
    const taken = activeElement(doc);
    // What closed the popup may take away what had opened it.
    setTimeout(() => {
      if (!taken?.isConnected && focusIsLost(doc) && !openedSince(count)) giveBack(false);
    });
  };

  if (mode === 'unless-moved') {
    queueMicrotask(() => {
      const moved = !hasNoFocus(doc) && !popup.contains(activeElement(doc));
      if (!moved && !openedSince(count)) giveBackToStay();
    });
  } else if (mode === 'later') {
    afterPress(() => {
      if (hasNoFocus(doc)) giveBack(true);
    });
  } else if (mode) {
    giveBackToStay();
  }
}

/** Waits for the end of the press that is going on, and for what the browser does then. */
function afterPress(run: () => void) {
  const finish = () => {
    clearTimeout(timer);
    end();
    setTimeout(run);
  };
  const timer = setTimeout(finish, PRESS_MS);
  const end = on(window, 'pointerup', finish, { capture: true });
}
