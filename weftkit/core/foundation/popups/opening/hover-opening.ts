/** Triggers that open their popup while the pointer rests on them. */
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { holdsFocus } from '#weftkit/core/foundation/popups/focus/focus-entry.ts';
import { createHoverIntent } from '#weftkit/core/foundation/popups/opening/hover-intent.ts';
import type {
  HoverOpening,
  PopupCore,
  WarmGroup,
} from '#weftkit/core/foundation/popups/popup/popup-core.ts';

const DELAY_MS = 300;

/** The popups that are open by hover and don't belong to a group. */
const hoverOpened = new Set<PopupCore>();

export function hoverOpening(core: PopupCore, group?: WarmGroup): HoverOpening {
  const { preset, store, options } = core;
  const isHovered = () => store.get().open && core.popup.opener() === 'hover';
  const isOn = () => (!preset.press || !!options().openOnHover) && !options().disabled;

  const intent = createHoverIntent({
    trigger: core.triggerElement,
    popup: () => core.popup.element(),
    closesOnLeave: isHovered,
    closeDelay: () => options().closeDelay ?? preset.closeDelay ?? 0,
    close(event) {
      if (!keepsFocus(core)) closeHovered(core, event);
    },
  });
  let unwatch = () => {};
  const clear = () => {
    unwatch();
    intent.clear();
  };
  /** No event tells that the pointer left a trigger that was taken out of the page. */
  const watchRemoval = (trigger: HTMLElement) => {
    unwatch();
    unwatch = on(trigger.ownerDocument, 'pointermove', (event) => {
      if (trigger.isConnected) return;
      unwatch();
      const { target } = event;
      // Another one may have taken its place.
      const places = [core.popup.element(), core.triggerElement()];
      const isInside = target instanceof Node && places.some((place) => place?.contains(target));
      if (!isInside) intent.leave(event);
    });
  };
  core.onDestroy(() => {
    clear();
    hoverOpened.delete(core);
  });

  return {
    enter(event, key, payload) {
      if (key === undefined) {
        intent.enter(event);
        return;
      }
      if (!isOn()) return;
      const open = () => {
        const element = core.element(core.triggerSlot, key);
        if (!isOn() || !element || core.triggerDisabled(key)) return;
        if (!group) {
          closeOthers(core, element, event);
          hoverOpened.add(core);
        }
        const reason = 'trigger-hover';
        core.control.show({ reason, event, by: 'hover', trigger: key, payload });
        if (isHovered()) watchRemoval(element);
      };
      const state = store.get();
      if (!state.open) {
        const delay = options().delay ?? preset.delay ?? DELAY_MS;
        intent.enter(event, open, group ? group.delay(delay) : delay);
      } else if (state.trigger === key) {
        intent.enter(event);
      } else {
        intent.enter(event, open);
      }
    },
    // Also what was switched off meanwhile still has to close.
    leave: intent.leave,
    leaveContent(event) {
      const { relatedTarget } = event;
      const entersTrigger =
        relatedTarget instanceof Node && core.triggerElement()?.contains(relatedTarget);
      if (!entersTrigger) intent.leave(event);
    },
    clear,
  };
}

/** One at a time, but for a popup that holds the trigger of the next one, or the focus. */
function closeOthers(core: PopupCore, trigger: HTMLElement, event: PointerEvent) {
  for (const other of hoverOpened) {
    if (!other.store.get().open || other.popup.opener() !== 'hover') {
      hoverOpened.delete(other);
    } else if (other !== core && !other.popup.element()?.contains(trigger) && !keepsFocus(other)) {
      closeHovered(other, event);
    }
  }
}

const closeHovered = (core: PopupCore, event: PointerEvent) =>
  core.control.hide({ reason: 'trigger-hover', event, focus: false });

function keepsFocus({ popup }: PopupCore) {
  const content = popup.element();
  return content !== undefined && holdsFocus(content);
}
