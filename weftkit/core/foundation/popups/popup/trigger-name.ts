import { accessibleName } from '#weftkit/core/foundation/focus/accessible-name.ts';
import type { PopupCore, TriggerName } from '#weftkit/core/foundation/popups/popup/popup-core.ts';

/**
 * Names a popup by its trigger. What names that one in turn, as a tooltip does with an icon, has to be
 * named itself: such references aren't followed any further.
 */
export const namedByTrigger = (id: string, trigger: Element | undefined) =>
  trigger?.getAttribute('aria-labelledby') ?? `${id}-trigger`;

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
