/** What each kind of popup is made of. */
import { createDismissal } from '#weftkit/core/foundation/popups/dismissal.ts';
import { hoverOpening } from '#weftkit/core/foundation/popups/hover-opening.ts';
import type { PopupFeaturePreset } from '#weftkit/core/foundation/popups/popup-core.ts';
import { createPopupPayload } from '#weftkit/core/foundation/popups/popup-payload.ts';
import { placement } from '#weftkit/core/foundation/popups/popup-placement.ts';
import { sheetPresentation } from '#weftkit/core/foundation/popups/presentation.ts';
import { pressOpening } from '#weftkit/core/foundation/popups/press-opening.ts';
import { styleReset } from '#weftkit/core/foundation/popups/style-reset.ts';
import { triggerName } from '#weftkit/core/foundation/popups/trigger-name.ts';

export const popoverPreset: PopupFeaturePreset = {
  behavior: 'popover',
  role: 'dialog',
  modal: false,
  payload: createPopupPayload,
  dismissal: createDismissal,
  placement,
  presentation: sheetPresentation,
  press: pressOpening,
  hover: hoverOpening,
  resetStyles: styleReset,
};

export const dialogPreset: PopupFeaturePreset = {
  behavior: 'dialog',
  role: 'dialog',
  modal: true,
  payload: createPopupPayload,
  dismissal: createDismissal,
  presentation: sheetPresentation,
  press: pressOpening,
  triggerName,
  resetStyles: styleReset,
};

export const alertDialogPreset: PopupFeaturePreset = {
  behavior: 'dialog',
  role: 'alertdialog',
  payload: createPopupPayload,
  dismissal: createDismissal,
  press: pressOpening,
  triggerName,
  resetStyles: styleReset,
};

export const menuPreset: PopupFeaturePreset = {
  behavior: 'menu',
  role: 'menu',
  payload: createPopupPayload,
  dismissal: createDismissal,
  placement,
  presentation: sheetPresentation,
};

export const selectPreset: PopupFeaturePreset = {
  behavior: 'select',
  modal: 'pointer',
  dismissal: createDismissal,
  placement,
  presentation: sheetPresentation,
};

export const comboboxPreset: PopupFeaturePreset = {
  behavior: 'combobox',
  modal: false,
  dismissal: createDismissal,
  placement,
  presentation: sheetPresentation,
};

export const triggerMenuPreset: PopupFeaturePreset = {
  behavior: 'combobox',
  dismissal: createDismissal,
  placement,
};
