/** Opening a menu by pointer: a press may open it, go on to an item and choose that when it ends. */
import { chooseEntry } from '#weftkit/core/components/menu/item-activation.ts';
import type { ContextRequest, MenuBase } from '#weftkit/core/components/menu/menu-types.ts';
import type { Anchor } from '#weftkit/core/foundation/platform/anchor.ts';
import { composedClosest } from '#weftkit/core/foundation/platform/composed.ts';
import { openerOf } from '#weftkit/core/foundation/popups/opening/opener.ts';
import {
  createTriggerPress,
  type Release,
} from '#weftkit/core/foundation/popups/opening/trigger-press.ts';

const ITEM = '[role="menuitem"], [role="menuitemcheckbox"], [role="menuitemradio"]';

export function createMenuPress(menu: MenuBase, treeContains: (target: Node) => boolean) {
  const { store, control, popup } = menu;
  const { follow, consumePressClick } = createTriggerPress(menu.onDestroy);

  /** Tells whether the press may go on to an item. */
  function press(event: PointerEvent, key: string, payload: unknown) {
    const { open, trigger } = store.get();
    const request = { reason: 'trigger-press', event, trigger: key, payload };
    if (!open) {
      control.show({ ...request, focus: 'popup' });
      return true;
    }
    if (trigger !== null && trigger !== key) {
      control.takeOver(request);
      return true;
    }
    // What the pointer opened by resting there stays, and from now on counts as pressed.
    if (popup.opener() === 'hover') control.show({ event, by: openerOf(event), focus: 'none' });
    else control.hide(request);
    return false;
  }

  function release({ event: up, target, onTrigger, held, dragged }: Release) {
    if (!held || (onTrigger && !dragged)) return;
    const item = composedClosest(target, ITEM);
    const entry = item && menu.findEntry(item);
    if (entry) {
      if (entry.kind !== 'submenu' && !entry.disabled()) chooseEntry(entry, up);
    } else if (!onTrigger && !treeContains(target)) {
      control.hide({ reason: 'trigger-release', event: up, focus: false });
    }
  }

  return {
    /** A mouse or pen went down on a trigger. */
    pointerPress(trigger: HTMLElement, down: PointerEvent, key: string, payload: unknown) {
      const goesOn = press(down, key, payload);
      follow(trigger, down, (end) => {
        if (goesOn) release(end);
      });
    },
    consumePressClick,
    contextOpen(anchor: Anchor, { event, by, key, payload }: ContextRequest) {
      const focus = by === 'keyboard' ? 'first' : 'popup';
      const request = { reason: 'trigger-press', event, trigger: key, payload, anchor };
      if (!store.get().open) {
        control.show({ ...request, by, focus });
        return;
      }
      control.takeOver(request);
      // The press has taken the keyboard out of the menu.
      menu.highlight(null);
      control.show({ event, by, focus });
    },
  };
}
