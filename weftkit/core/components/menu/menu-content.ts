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
      focusin({ target }, { store, api }) {
        const entry = target instanceof Element && api.internal.entryOf(target);
        if (entry) store.set({ highlighted: entry.key });
      },
      pointermove: trackPointer,
      pointerenter: (_event, { api }) => api.parentMenu()?.internal.safeArea.stop(),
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

function bindMenuContent(element: HTMLElement, part: PartView<MenuApi>) {
  const { key, api } = part;
  const { presentation, popup, contentProps, runPendingFocus } = api.internal;
  const parent = api.parentMenu();

  return (presentation ?? popup).bind(element, {
    anchor: () => api.anchor(element, contentProps(key).anchor),
    position() {
      const props = contentProps(key);
      if (!parent) return placementOptions(props, { align: 'start' });
      const item = api.triggerElement();
      return hasRoomBeside(item, element, props)
        ? placementOptions(props, besideItem(element, item))
        : placementOptions({ ...props, side: 'bottom', sideOffset: 0 }, { align: 'start' });
    },
    rendered: (listener) => onProps(part, listener),
    initialFocus: runPendingFocus,
    drillIn: parent && (() => [parent.popupElement(), api.triggerElement()]),
  });
}

/** Else a submenu opens below its item: over it, a click that was meant for it would choose something. */
function hasRoomBeside(
  item: HTMLElement | undefined,
  content: HTMLElement,
  { sideOffset = 0, collisionPadding = COLLISION_PADDING }: PlacementOptions,
) {
  if (!item) return true;
  const { left, right } = item.getBoundingClientRect();
  const { x, width } = visibleViewport();
  const taken = content.offsetWidth + sideOffset + collisionPadding;
  return Math.max(left - x, x + width - right) >= taken;
}

/** The first item of a submenu lines up with the one that opens it. */
function besideItem(content: HTMLElement, trigger: HTMLElement | undefined): PlacementOptions {
  const { paddingTop, borderTopWidth } = getComputedStyle(content);
  const above = (Number.parseFloat(paddingTop) || 0) + (Number.parseFloat(borderTopWidth) || 0);
  return {
    side: isRTL(trigger) ? 'left' : 'right',
    align: 'start',
    sideOffset: 0,
    alignOffset: -above,
  };
}
