/** What each kind of popup is made of. */

import { placement } from '#weftkit/core/foundation/popups/display/popup-placement.ts';
import { sheetPresentation } from '#weftkit/core/foundation/popups/display/presentation.ts';
import { styleReset } from '#weftkit/core/foundation/popups/display/style-reset.ts';
import { createDismissal } from '#weftkit/core/foundation/popups/layers/dismissal.ts';
import { hoverOpening } from '#weftkit/core/foundation/popups/opening/hover-opening.ts';
import { pressOpening } from '#weftkit/core/foundation/popups/opening/press-opening.ts';
import type { PopupFeaturePreset } from '#weftkit/core/foundation/popups/popup/popup-core.ts';
import { createPopupPayload } from '#weftkit/core/foundation/popups/popup/popup-payload.ts';
import { triggerName } from '#weftkit/core/foundation/popups/popup/trigger-name.ts';

/**
 * The one preset here with hover opening, next to press opening.
 */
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

/**
 * Without `placement`, `bindPopupContent` passes no position, and the anchor can only come from
 * `control.anchor()`.
 */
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

/**
 * Unlike the dialog it has no presentation and leaves `modal` unset instead of true.
 */
export const alertDialogPreset: PopupFeaturePreset = {
  behavior: 'dialog',
  role: 'alertdialog',
  payload: createPopupPayload,
  dismissal: createDismissal,
  press: pressOpening,
  triggerName,
  resetStyles: styleReset,
};

/**
 * Carries a payload but neither press nor hover; the trigger slot calls such features optionally,
 * so a missing one is skipped.
 */
export const menuPreset: PopupFeaturePreset = {
  behavior: 'menu',
  role: 'menu',
  payload: createPopupPayload,
  dismissal: createDismissal,
  placement,
  presentation: sheetPresentation,
};

/**
 * No payload feature here. Where the open steps get none, they store no trigger or payload and
 * have only the anchor to put back when an open is refused.
 */
export const selectPreset: PopupFeaturePreset = {
  behavior: 'select',
  modal: 'pointer',
  dismissal: createDismissal,
  placement,
  presentation: sheetPresentation,
};

/**
 * Made of the same features as the select, but `modal` is false instead of 'pointer'.
 */
export const comboboxPreset: PopupFeaturePreset = {
  behavior: 'combobox',
  modal: false,
  dismissal: createDismissal,
  placement,
  presentation: sheetPresentation,
};

/**
 * Shares the combobox behavior without its presentation, and says nothing about `modal`.
 */
export const triggerMenuPreset: PopupFeaturePreset = {
  behavior: 'combobox',
  dismissal: createDismissal,
  placement,
};
