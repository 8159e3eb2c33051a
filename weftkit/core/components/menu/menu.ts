import { menuApi } from '#weftkit/core/components/menu/menu-api.ts';
import { menuSlots } from '#weftkit/core/components/menu/menu-parts.ts';
import { type MenuState, menuOptions } from '#weftkit/core/components/menu/menu-types.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import { initialApple } from '#weftkit/core/foundation/platform/platform.ts';
import { popupState } from '#weftkit/core/foundation/popups/popup/popup-state.ts';

/** A list of commands that opens from a button, from an area, or from an item of another menu. */
export const menu = definePrimitive({
  name: 'menu',
  options: menuOptions,
  state: (options): MenuState => ({
    ...popupState(options),
    highlighted: null,
    values: {},
    openChild: null,
    apple: initialApple(),
    groupLabels: [],
    triggers: [],
    triggerElements: {},
    shortcutItems: undefined,
    pending: [],
    error: null,
  }),
  sync: ({ open, items, itemShortcuts = true }): Partial<MenuState> => ({
    shortcutItems: itemShortcuts ? items : undefined,
    ...(open !== undefined && { open }),
  }),
  live: ['highlighted', 'shortcutItems'],
  api: menuApi,
  slots: menuSlots,
  agent: { actions: ['setOpen'] },
});
