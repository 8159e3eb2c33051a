/** Triggers that open their popup when they're pressed, and close it again. */
import { composedTabbables } from '#weftkit/core/foundation/focus/tab-order.ts';
import { resolveTarget } from '#weftkit/core/foundation/popups/focus/focus-state.ts';
import { openerOf } from '#weftkit/core/foundation/popups/opening/opener.ts';
import { enabledTriggers } from '#weftkit/core/foundation/popups/opening/triggers.ts';
import {
  disabledTriggerAttrs,
  popupTriggerAttrs,
} from '#weftkit/core/foundation/popups/popup/popup-attributes.ts';
import type { PopupCore, PressOpening } from '#weftkit/core/foundation/popups/popup/popup-core.ts';
import { namedByTrigger } from '#weftkit/core/foundation/popups/popup/trigger-name.ts';

const DIALOGS = ['dialog', 'alertdialog'];

export function pressOpening(core: PopupCore): PressOpening {
  const { store, preset } = core;

  // Open from trigger "a", a press on "b" takes the popup over, and a second press on "a" hides
  // it. If hovering had opened it, that press on "a" shows it again instead, now with the opener
  // of the press.
  const press: PressOpening['press'] = (key, { disabled, payload }, event) => {
    if (disabled) return;
    const { control, popup } = core;
    // An open popup without a trigger gets null here, so a press on any trigger skips the takeover
    // and goes on to the other two cases.
    const { open, trigger = null } = store.get();
    const reason = 'trigger-press';
    const request = { reason, event, by: openerOf(event), trigger: key, payload };
    if (open && trigger !== null && trigger !== key) control.takeOver(request);
    else if (open && popup.opener() !== 'hover') control.hide({ reason, event });
    else control.show(request);
  };

  return {
    press,
    keydown(event, element, key, props) {
      const presses = event.key === 'Enter' || event.key === ' ';
      // A native button turns Enter and Space into a click by itself; handling the keys here too
      // would press twice.
      if (!presses || element.localName === 'button') return false;
      // Otherwise Space would scroll the page.
      event.preventDefault();
      press(key, props, event);
      return true;
    },
    contains: (target, event) =>
      event !== undefined && enabledTriggers(core).some((trigger) => trigger.contains(target)),

    // With "auto", the preferred element comes first, then the first tabbable one, then the
    // content itself. A setting that resolves to nothing also ends at the content; only "none"
    // gives undefined.
    initialFocus(content, setting = 'auto', preferred) {
      if (setting === 'none') return undefined;
      if (setting === 'auto') {
        return preferred?.(content) ?? composedTabbables(content)[0] ?? content;
      }
      return resolveTarget(setting, content) ?? content;
    },

    contentAttrs({ titled, described, modal, presentation }, id, role) {
      // A title in the popup goes before the name of its trigger.
      const name = titled ? `${id}-title` : namedByTrigger(id, core.triggerElement());
      return {
        'aria-labelledby': role && name,
        'aria-describedby': described ? `${id}-description` : undefined,
        'aria-modal': role && DIALOGS.includes(role) && modal === true ? 'true' : undefined,
        'data-presentation': preset.presentation && presentation,
      };
    },
    triggerAttrs(state, id, key, props, role) {
      // Menus and listboxes keep their role, any other role becomes "dialog" ("alertdialog" too),
      // and no role stays undefined.
      const opens = role === 'menu' || role === 'listbox' ? role : role && 'dialog';
      return {
        ...popupTriggerAttrs(state, id, opens, key),
        type: 'button',
        ...disabledTriggerAttrs(props),
      };
    },
  };
}
