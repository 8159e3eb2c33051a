import type { PopupCore } from '#weftkit/core/foundation/popups/popup/popup-core.ts';

/** The elements that a popup can open from now. */
export const enabledTriggers = ({ parts, triggerSlot }: PopupCore) =>
  [...parts()].flatMap(({ slot, el, props }) =>
    slot === triggerSlot && el && !props.disabled ? [el] : [],
  );
