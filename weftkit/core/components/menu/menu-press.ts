/** Opening a menu by pointer: a press may open it, go on to an item and choose that when it ends. */
import { chooseEntry } from '#weftkit/core/components/menu/item-activation.ts';
import type { ContextRequest, MenuBase } from '#weftkit/core/components/menu/menu-types.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import type { Anchor } from '#weftkit/core/foundation/platform/anchor.ts';
import { composedClosest } from '#weftkit/core/foundation/platform/composed.ts';
import { openerOf } from '#weftkit/core/foundation/popups/opening/opener.ts';

// A shorter press only opens the menu, wherever the pointer is by then.
const HELD_MS = 200;
const STILL_PX = 4;

const ITEM = '[role="menuitem"], [role="menuitemcheckbox"], [role="menuitemradio"]';

export function createMenuPress(menu: MenuBase, treeContains: (target: Node) => boolean) {
  const { store, control, popup } = menu;
  let swallowsClick = false;
  let stopWaiting = () => {};
  menu.onDestroy(() => stopWaiting());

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

  function release(trigger: HTMLElement, down: PointerEvent, up: PointerEvent) {
    const target = targetOf(up);
    const onTrigger = trigger.contains(target);
    const distance = Math.hypot(up.clientX - down.clientX, up.clientY - down.clientY);
    if (up.timeStamp - down.timeStamp < HELD_MS || (onTrigger && distance <= STILL_PX)) return;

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
      swallowsClick = true;
      const goesOn = press(down, key, payload);
      stopWaiting();
      stopWaiting = joinReleases([
        on(window, 'pointerup', (up) => {
          stopWaiting();
          if (!trigger.contains(targetOf(up))) swallowsClick = false;
          if (goesOn) release(trigger, down, up);
        }),
        on(window, 'pointercancel', () => stopWaiting()),
      ]);
    },
    /** Whether a click only ends a press that was dealt with. */
    consumePressClick() {
      const consumed = swallowsClick;
      swallowsClick = false;
      return consumed;
    },
    contextOpen(anchor: Anchor, { event, by, key, payload }: ContextRequest) {
      const focus = by === 'keyboard' ? 'first' : 'popup';
      const request = { reason: 'trigger-press', event, trigger: key, payload, anchor };
      if (!store.get().open) {
        control.show({ ...request, by, focus });
        return;
      }
      control.takeOver(request);
      if (by === 'keyboard') control.show({ event, by, focus });
    },
  };
}

const targetOf = (event: Event) => event.composedPath()[0] as Node;
