/*
 * Defines the element that shows a menu's items, and decides where it stands. Its events feed the
 * rest of the menu: keys go to `onKeyDown`, focus on an item becomes the highlight, and pointer
 * moves are remembered for `hasMoved` to compare with. Once bound, it hands over functions for its
 * anchor and position, which read the current props whenever they are called. A submenu goes
 * beside its item, or below it where neither side has room.
 */
import { hasMoved, trackPointer } from '#weftkit/core/components/menu/menu-hover.ts';
import { menuKeys } from '#weftkit/core/components/menu/menu-keyboard.ts';
import type { MenuApi, MenuState } from '#weftkit/core/components/menu/menu-types.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { onProps } from '#weftkit/core/foundation/kernel/parts.ts';
import type { PartView, SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import type { PlacementOptions } from '#weftkit/core/foundation/platform/anchor.ts';
import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';
import { COLLISION_PADDING } from '#weftkit/core/foundation/platform/placement.ts';
import { isRTL } from '#weftkit/core/foundation/platform/platform.ts';
import { visibleViewport } from '#weftkit/core/foundation/platform/viewport.ts';
import { placementOptions } from '#weftkit/core/foundation/popups/display/popup-placement.ts';
import { popupContentAttrs } from '#weftkit/core/foundation/popups/popup/popup-attributes.ts';
import { focusProps, placementProps } from '#weftkit/core/foundation/popups/popup/popup-slots.ts';
import { namedByTrigger } from '#weftkit/core/foundation/popups/popup/trigger-name.ts';

/** What shows the items. A submenu's stands in its menu's. */
export const menuContent = (slot: SlotMaker<MenuState, MenuApi>) =>
  slot({
    role: 'menu',
    keys: menuKeys,
    props: {
      ...placementProps,
      finalFocus: focusProps.finalFocus,
      container: typed<Element | null>('value'),
      keepMounted: 'boolean',
    },
    selects: { highlighted: [], values: [], pending: [], error: [], openChild: [], apple: [] },
    // A submenu shows the payload of the root, not the one in its own state.
    state({ open, presentation, payload }, { api }) {
      const nested = api.parentMenu() !== undefined;
      return { open, nested, presentation, payload: nested ? api.root().getPayload() : payload };
    },
    present: ({ mounted }, { props }) => mounted || !!props.keepMounted,
    attrs(state, { id, api }) {
      const nested = api.parentMenu() !== undefined;
      return {
        ...popupContentAttrs(state, id),
        'aria-labelledby':
          nested || hasTrigger(state) ? namedByTrigger(id, api.triggerElement()) : undefined,
        'data-presentation': state.presentation,
        'data-nested': nested ? '' : undefined,
      };
    },
    on: {
      keydown: (event, { el, api }) => api.internal.onKeyDown(event, el),
      // Writes to the store directly, since `highlight` would move a focus that is already here
      // and might close a submenu. Focus on the content itself or on a field among the items
      // leaves the highlight as it was.
      focusin({ target }, { store, api }) {
        const entry = target instanceof Element && api.internal.entryOf(target);
        if (entry) store.set({ highlighted: entry.key });
      },
      pointermove: trackPointer,
      // The pointer has arrived in the submenu, so the parent need not watch its way there any
      // longer.
      pointerenter: (_event, { api }) => api.parentMenu()?.internal.safeArea.stop(),
      // Clears the highlight when the pointer goes. While a submenu is open its item stays
      // highlighted, as the pointer may be on its way there. An item that had the focus passes it
      // to the popup element, so that keys still reach the menu.
      pointerleave(event, { store, api }) {
        const { highlighted, openChild } = store.get();
        if (event.pointerType === 'touch' || openChild !== null || highlighted === null) return;
        const { entryOf, highlight } = api.internal;
        // It was in a menu on top, which a key has closed.
        if (!hasMoved(event)) return;
        // Only an item gives the focus up, not a field or a popup that was opened from the menu.
        highlight(null, { focus: entryOf(activeElement()) !== undefined });
      },
    },
    bind: bindMenuContent,
  });

/** A menu that opened in an area, where somebody pressed, is named by nothing. */
const hasTrigger = ({ trigger, triggers }: MenuState) =>
  trigger === null ? triggers.length > 0 : triggers.includes(trigger);

/**
 * Ties the element to the presentation if the api has one, else to the popup.
 */
function bindMenuContent(element: HTMLElement, part: PartView<MenuApi>) {
  const { key, api } = part;
  const { presentation, popup, contentProps, runPendingFocus } = api.internal;
  const parent = api.parentMenu();

  return (presentation ?? popup).bind(element, {
    anchor: () => api.anchor(element, contentProps(key).anchor),
    position() {
      // Read on every call, so a placement prop that changes while the menu is open counts the
      // next time it is placed.
      const props = contentProps(key);
      const item = parent && api.triggerElement();
      // Without a parent, or before the trigger is there, no item can be measured, and the
      // ordinary placement applies.
      if (!item) return placementOptions(props, { align: 'start' });
      return hasRoomBeside(item, element, props)
        ? placementOptions(props, besideItem(element, item))
        : placementOptions({ ...props, ...belowItem(item) }, {});
    },
    rendered: (listener) => onProps(part, listener),
    initialFocus: runPendingFocus,
    drillIn: parent && (() => [parent.popupElement(), api.triggerElement()]),
  });
}

/**
 * One side with enough room will do. With an item from 100 to 300 in a window 800 wide, there is
 * 100 on the left and 500 on the right. A menu 240 wide with an offset of 0 and a padding of 8
 * needs 248, so it fits.
 */
function hasRoomBeside(
  item: HTMLElement,
  content: HTMLElement,
  { sideOffset = 0, collisionPadding = COLLISION_PADDING }: PlacementOptions,
) {
  const { left, right } = roomAround(item);
  return Math.max(left, right) >= content.offsetWidth + sideOffset + collisionPadding;
}

/**
 * Measures from the item's edges to those of the visible viewport, which needn't begin at 0. If
 * that begins at 50 and is 400 wide, an item from 120 to 300 has 70 on the left and 150 on the
 * right. An edge beyond the viewport gives a negative number.
 */
function roomAround(item: HTMLElement) {
  const { left, right } = item.getBoundingClientRect();
  const { x, width } = visibleViewport();
  return { left: left - x, right: x + width - right };
}

/**
 * As far to the side as the window lets it, so that the menu can still be read and used. Over its own item,
 * a click that was meant for that would choose something.
 */
function belowItem(item: HTMLElement): PlacementOptions {
  const { left, right } = roomAround(item);
  // Equal room counts as right. The alignment follows the reading direction: more room on the
  // right gives `start` in left-to-right text and `end` in right-to-left text, and more on the
  // left gives the reverse.
  const isRight = right >= left;
  return {
    side: 'bottom',
    sideOffset: 0,
    align: isRight === isRTL(item) ? 'end' : 'start',
    alignOffset: item.offsetWidth,
  };
}

/** The first item of a submenu lines up with the one that opens it. */
function besideItem(content: HTMLElement, item: HTMLElement): PlacementOptions {
  // The first item begins below the menu's own border and padding, so the menu moves up by both. A
  // padding of 4px and a border of 1px give an offset of -5. A value that isn't a number counts as
  // 0.
  const { paddingTop, borderTopWidth } = getComputedStyle(content);
  const above = (Number.parseFloat(paddingTop) || 0) + (Number.parseFloat(borderTopWidth) || 0);
  return {
    side: isRTL(item) ? 'left' : 'right',
    align: 'start',
    sideOffset: 0,
    alignOffset: -above,
  };
}
