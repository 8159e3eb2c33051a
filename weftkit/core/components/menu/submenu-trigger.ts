/** The item of a menu that opens another one. */
import type { MenuApi, MenuState } from '#weftkit/core/components/menu/menu-types.ts';
import type { Attributes, BoundPart } from '#weftkit/core/foundation/kernel/slot.ts';
import { adoptPlatform } from '#weftkit/core/foundation/platform/bound-keys.ts';
import type { TriggerProps } from '#weftkit/core/foundation/popups/popup/popup-core.ts';
import { labelOf } from '#weftkit/core/foundation/text/typeahead.ts';

type Trigger = BoundPart<MenuState, MenuApi, TriggerProps>;

export const submenuTriggerAttrs = ({ disabled }: TriggerProps): Attributes => ({
  tabindex: '-1',
  'aria-disabled': disabled ? 'true' : undefined,
  'data-disabled': disabled ? '' : undefined,
});

/**
 * The attribute is checked too, since an element can be marked as disabled without the prop.
 */
const isDisabled = (element: HTMLElement, { disabled }: TriggerProps) =>
  !!disabled || element.ariaDisabled === 'true';

/**
 * The entry lives in the parent menu under `element.id`, so the id must be set before binding. The
 * returned function removes the entry; without a parent there is nothing to register or release.
 */
export function bindSubmenuTrigger(element: HTMLElement, part: Trigger) {
  const { api, store } = part;
  adoptPlatform(store);
  return api.parentMenu()?.internal.register({
    kind: 'submenu',
    key: element.id,
    el: element,
    label: () => labelOf(element),
    disabled: () => isDisabled(element, part.props),
    activate: (event) => api.show({ focus: 'first', reason: 'trigger-press', event }),
    openSubmenu: (focus, reason, event) => api.show({ focus, reason, event }),
  });
}

export function pressSubmenuTrigger({ el, props, api }: Trigger, event: MouseEvent) {
  if (isDisabled(el, props)) return;
  const reason = 'trigger-press';
  // A click by pointer has a `detail` of 1 or more and leaves the focus alone. In an open popover
  // a further click does nothing, while a sheet closes and gives the focus back to its item,
  // unless the closing is refused.
  if (!api.isOpen()) {
    // Only keys and screen readers click without a pointer.
    api.show({ focus: event.detail === 0 ? 'first' : 'none', reason, event });
  } else if (api.presentation() === 'sheet' && api.hide({ reason, event, focus: false })) {
    api.focusTriggerItem();
  }
}

/** The pointer may be on its way to the submenu, across other items. */
export function leaveSubmenuTrigger(submenu: MenuApi, event: PointerEvent) {
  const menu = submenu.parentMenu()?.internal;
  if (!menu || event.pointerType === 'touch') return;
  // An open submenu starts the safe area from where the pointer left. A closed one has nothing to
  // travel to, so its pending hover opening is dropped.
  const content = submenu.isOpen() && submenu.popupElement();
  if (content) menu.safeArea.start({ x: event.clientX, y: event.clientY }, content);
  else menu.cancelHoverOpen();
}
