/*
 * Defines a dialog once and derives its React components from that definition. The definition adds
 * its own options to the shared dialog ones, and its rules link a sheet's handle to refusals.
 */
import { dialogParts } from '#weftkit/bindings/dialog-parts.tsx';
import { sheetViewport } from '#weftkit/bindings/popup.tsx';
import { defineDialog, dialogOptions } from '#weftkit/core/components/dialog/dialog-primitive.ts';
import { modalAttribute } from '#weftkit/core/foundation/popups/popup/modal-attribute.ts';
import { dialogPreset } from '#weftkit/core/foundation/popups/popup/popup-presets.ts';
import { popupViewport } from '#weftkit/core/foundation/popups/popup/popup-slots.ts';
import type { SheetHandle } from '#weftkit/core/foundation/popups/popup/popup-types.ts';

export const dialog = defineDialog(
  'dialog',
  false,
  {
    ...dialogOptions,
    modal: modalAttribute,
    closeOnOutsidePress: 'boolean',
    presentation: 'string',
  },
  {
    slots: (slot) => ({ viewport: popupViewport(slot) }),
    rules() {
      // Held in the closure, so every `rules()` call has its own handle: `onSheet` writes it and
      // `onRefuse` reads it later.
      let sheet: SheetHandle | undefined;
      return {
        preset: dialogPreset,
        bind: () => ({
          onSheet(handle) {
            sheet = handle;
          },
        }),
        // Before `onSheet` has supplied a handle, a refusal nudges nothing.
        onRefuse: () => sheet?.nudge(),
      };
    },
  },
);

export const {
  Root: Dialog,
  Trigger: DialogTrigger,
  Backdrop: DialogBackdrop,
  Content: DialogContent,
  Title: DialogTitle,
  Description: DialogDescription,
  Close: DialogClose,
  Shortcut: DialogShortcut,
} = dialogParts(dialog, 'Dialog', sheetViewport);
