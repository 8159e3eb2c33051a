/** What shows popups as bottom sheets: large, and of use on small touch screens alone. */
import { whenIdle } from '#weftkit/core/foundation/kernel/styles.ts';
import type { PopupLayer } from '#weftkit/core/foundation/popups/popup/popup-core.ts';
import type { SheetBinding } from '#weftkit/core/foundation/popups/popup/popup-types.ts';

type SheetCode = {
  /** Gives the unbind; nothing for an element that stands nowhere. */
  presentSheet(
    element: HTMLElement,
    popup: PopupLayer,
    binding: SheetBinding,
  ): (() => void) | undefined;
  /** Registers the sheet's custom properties. */
  prepareVariables(): void;
};

let loading: Promise<SheetCode> | undefined;

/** Loads it once for the page. Popups open as they do elsewhere when that fails; the next tries again. */
export function loadSheet() {
  loading ??= import('#weftkit/core/foundation/popups/sheet/present-sheet.ts').catch((error) => {
    loading = undefined;
    throw error;
  });
  return loading;
}

/** Loads it while nobody waits for it. */
export function loadSheetAhead() {
  if (loading) return;
  whenIdle(() => {
    loadSheet().then(
      ({ prepareVariables }) => prepareVariables(),
      // Whoever opens a popup then learns of it.
      () => {},
    );
  });
}
