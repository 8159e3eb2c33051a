/** What the popups are made of that show while the pointer or the keyboard rests on their trigger. */

import { placement } from '#weftkit/core/foundation/popups/display/popup-placement.ts';
import { styleReset } from '#weftkit/core/foundation/popups/display/style-reset.ts';
import { focusOpening } from '#weftkit/core/foundation/popups/opening/focus-opening.ts';
import { hoverOpening } from '#weftkit/core/foundation/popups/opening/hover-opening.ts';
import { warmGroup } from '#weftkit/core/foundation/popups/opening/warm-group.ts';
import type { PopupFeaturePreset } from '#weftkit/core/foundation/popups/popup/popup-core.ts';
import { createPopupPayload } from '#weftkit/core/foundation/popups/popup/popup-payload.ts';

/**
 * It names neither `press` nor `group`, so its popups are made without them. By its behavior, Tab
 * on the trigger of an open card goes on into the card.
 */
export const hoverCardPreset: PopupFeaturePreset = {
  behavior: 'hoverCard',
  payload: createPopupPayload,
  placement,
  hover: hoverOpening,
  focus: focusOpening,
  resetStyles: styleReset,
  delay: 600,
  closeDelay: 300,
};

/**
 * Its behavior has `movesFocus` off, so opening leaves the focus where it is and closing gives
 * none back. With `closeDelay` and `focusDelay` at 0, only opening by hover has a delay of its
 * own.
 */
export const tooltipPreset: PopupFeaturePreset = {
  behavior: 'tooltip',
  role: 'tooltip',
  payload: createPopupPayload,
  placement,
  hover: hoverOpening,
  focus: focusOpening,
  group: warmGroup,
  resetStyles: styleReset,
  side: 'top',
  delay: 600,
  closeDelay: 0,
  focusDelay: 0,
};
