import { accessibleName } from '#weftkit/core/foundation/focus/accessible-name.ts';
import type { PopupCore, TriggerName } from '#weftkit/core/foundation/popups/popup/popup-core.ts';

/** Names a dialog by its title, or by what opened it where it has none. */
export const triggerName = (core: PopupCore): TriggerName => ({
  contentAttrs({ titled, modal }, id) {
    const trigger = titled === false ? core.triggerElement() : undefined;
    return {
      'aria-labelledby': titled === false ? undefined : `${id}-title`,
      'aria-label': (trigger && accessibleName(trigger)) || undefined,
      'aria-modal': modal === true ? 'true' : undefined,
    };
  },
});
