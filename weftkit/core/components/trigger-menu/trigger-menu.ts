/**
 * Suggestions for what a person writes: a character such as "@" opens a list beside it, and what is
 * chosen there takes its place in the text.
 */
import { createTriggerMenuApi } from '#weftkit/core/components/trigger-menu/trigger-menu-api.ts';
import { triggerMenuSlots } from '#weftkit/core/components/trigger-menu/trigger-menu-parts.ts';
import {
  syncTriggerMenu,
  triggerMenuOptions,
  triggerMenuState,
} from '#weftkit/core/components/trigger-menu/trigger-menu-state.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';

export const triggerMenu = definePrimitive({
  name: 'trigger-menu',
  options: triggerMenuOptions,
  state: triggerMenuState,
  sync: syncTriggerMenu,
  live: ['highlighted', 'navigated'],
  controlled: ['open'],
  api: createTriggerMenuApi,
  slots: triggerMenuSlots,
  agent: { actions: ['setOpen', 'insert'] },
});
