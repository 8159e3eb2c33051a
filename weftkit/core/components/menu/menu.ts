import { menuApi } from '#weftkit/core/components/menu/menu-api.ts';
import { menuSlots } from '#weftkit/core/components/menu/menu-parts.ts';
import { type MenuState, menuOptions } from '#weftkit/core/components/menu/menu-types.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import { initialApple } from '#weftkit/core/foundation/platform/platform.ts';
import { popupState } from '#weftkit/core/foundation/popups/popup/popup-state.ts';

/**
 * A list of commands that opens from a button, from an area, or from an item of another menu.
 *
 * Every row of a list may have one, and most are never opened. So a menu sleeps until somebody comes
 * near it: its triggers may read the state, but not the operations.
 */
export const menu = definePrimitive({
  name: 'menu',
  options: menuOptions,
  state: (options): MenuState => ({
    ...popupState(options),
    submenu: false,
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
  sync: ({ open, items, itemShortcuts = true, parent }): Partial<MenuState> => ({
    submenu: parent !== undefined,
    shortcutItems: itemShortcuts ? items : undefined,
    ...(open !== undefined && { open }),
  }),
  live: ['highlighted', 'shortcutItems'],
  asleep: ({ open, defaultOpen, controller, items, parent }) =>
    open === undefined && !defaultOpen && !controller && !items && !parent,
  api: menuApi,
  slots: menuSlots,
  agent: { actions: ['setOpen'] },
});
