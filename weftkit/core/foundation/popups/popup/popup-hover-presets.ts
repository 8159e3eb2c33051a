/** What the popups are made of that show while the pointer or the keyboard rests on their trigger. */
import { focusOpening } from '#weftkit/core/foundation/popups/focus-opening.ts';
import { hoverOpening } from '#weftkit/core/foundation/popups/hover-opening.ts';
import type { PopupFeaturePreset } from '#weftkit/core/foundation/popups/popup-core.ts';
import { createPopupPayload } from '#weftkit/core/foundation/popups/popup-payload.ts';
import { placement } from '#weftkit/core/foundation/popups/popup-placement.ts';
import { styleReset } from '#weftkit/core/foundation/popups/style-reset.ts';
import { warmGroup } from '#weftkit/core/foundation/popups/warm-group.ts';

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
