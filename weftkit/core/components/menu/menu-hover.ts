/** The pointer over a menu: it takes the highlight along, and opens submenus where it rests. */
import type { MenuBase } from '#weftkit/core/components/menu/menu-types.ts';
import { whenClosed } from '#weftkit/core/components/menu/when-closed.ts';
import { isTypingIn } from '#weftkit/core/foundation/kernel/typing.ts';
import { type Point, pointOf } from '#weftkit/core/foundation/platform/box.ts';
import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';
import { createSafeArea } from '#weftkit/core/foundation/popups/opening/safe-area.ts';

const DELAY_MS = 100;

/** Where the pointer was last, in whichever menu: one that closes beneath it leaves it to another. */
let last: Point | undefined;

export function trackPointer(event: PointerEvent) {
  if (event.pointerType !== 'touch') last = pointOf(event);
}

/** Else it was the page that moved beneath the pointer. */
export function hasMoved(event: PointerEvent) {
  const { x, y } = pointOf(event);
  return x !== last?.x || y !== last.y;
}

export function createMenuHover(menu: MenuBase) {
  const { store, options, highlight, submenus } = menu;
  const safeArea = createSafeArea();
  let opening: ReturnType<typeof setTimeout> | undefined;
  const cancelHoverOpen = () => clearTimeout(opening);
  const rest = () => {
    cancelHoverOpen();
    safeArea.stop();
  };
  whenClosed(store, rest);
  menu.onDestroy(rest);

  function hover(element: HTMLElement, event: PointerEvent) {
    const entry = menu.entryOf(element);
    if (!entry) return;
    const submenu = submenus.open();
    if (submenu && element !== submenu.triggerElement()) {
      // Beside the menu's items, the pointer may take its time.
      const stayed = () => element.matches(':hover') && hover(element, event);
      if (safeArea.contains(pointOf(event), stayed)) return;
      safeArea.stop();
      if (!submenu.hide({ reason: 'submenu-switch', event, focus: false })) return;
    }
    const focused = activeElement(element.ownerDocument);
    const isCurrent = store.get().highlighted === entry.key && focused === element;
    // A hand that brushes the mouse while somebody writes in the menu must not end that.
    if (!isCurrent) highlight(entry.key, { event, focus: !isTypingIn(focused) });

    cancelHoverOpen();
    const opens = entry.kind === 'submenu' && !entry.disabled() && !submenus.open();
    if (!opens || store.get().presentation === 'sheet') return;
    opening = setTimeout(() => {
      // It may have gone meanwhile, and a key may have led on.
      const current = menu.entryAt(store.get().highlighted);
      if (current === entry && !entry.disabled()) entry.openSubmenu('none', 'trigger-hover', event);
    }, options().delay ?? DELAY_MS);
  }

  return {
    safeArea,
    cancelHoverOpen,
    hoverItem(element: HTMLElement, event: PointerEvent) {
      if (event.pointerType === 'touch') return;
      const moved = hasMoved(event);
      trackPointer(event);
      // A list that scrolls by under the pointer doesn't take the highlight from the keyboard.
      if (moved || store.get().highlighted === null) hover(element, event);
    },
  };
}
