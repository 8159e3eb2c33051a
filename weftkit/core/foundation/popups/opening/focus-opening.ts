/** Triggers that open their popup when the keyboard reaches them. */
import { composedTabbables } from '#weftkit/core/foundation/focus/tab-order.ts';
import { openAttrs } from '#weftkit/core/foundation/kernel/attributes.ts';
import { isFocusFromKeyboard } from '#weftkit/core/foundation/kernel/modality.ts';
import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';
import { enabledTriggers } from '#weftkit/core/foundation/popups/opening/triggers.ts';
import { isActiveTrigger } from '#weftkit/core/foundation/popups/popup/popup-attributes.ts';
import type { FocusOpening, PopupCore } from '#weftkit/core/foundation/popups/popup/popup-core.ts';

/**
 * The handlers share one timer. Entering a trigger restarts it; leaving, `clear` and destroying
 * the core cancel it, so no delayed opening outlives the focus that asked for it.
 */
export function focusOpening(core: PopupCore): FocusOpening {
  const { preset, store, options } = core;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const clear = () => clearTimeout(timer);
  core.onDestroy(clear);

  return {
    enter(key, payload, event) {
      if (options().disabled || !isFocusFromKeyboard()) return;
      // May run long after the focus event, so it looks again at what can have changed: the
      // options, the trigger's own disabled state, and whether the focus is still within the
      // trigger.
      const open = () => {
        const trigger = core.element(core.triggerSlot, key);
        const stillThere = trigger?.contains(activeElement());
        if (options().disabled || core.triggerDisabled(key) || !stillThere) return;
        const reason = 'trigger-focus';
        core.control.show({ reason, event, by: 'keyboard', trigger: key, payload });
      };
      // The first value that isn't null or undefined wins, so a `focusDelay` of 0 in the preset
      // beats a `delay` of 500 in the options.
      const delay = preset.focusDelay ?? options().delay ?? preset.delay ?? 0;
      clear();
      // A popup that's already open moves to this trigger without a wait.
      if (delay > 0 && !store.get().open) timer = setTimeout(open, delay);
      else open();
    },
    leave(event) {
      clear();
      const { control, popup } = core;
      // What the pointer opened doesn't close because the focus moves.
      if (!store.get().open || popup.opener() === 'hover') return;
      const { relatedTarget: next } = event;
      // Without a `relatedTarget` the focus went nowhere known, and that counts as leaving.
      const staysNear =
        next instanceof Node &&
        (popup.element()?.contains(next) || enabledTriggers(core).some((el) => el.contains(next)));
      if (!staysNear) control.hide({ reason: 'focus-out', event, focus: false });
    },
    keydown(event) {
      const content = core.popup.element();
      return event.key === 'Tab' && (!content || !composedTabbables(content).length);
    },
    triggerAttrs(state, id, key, { disabled }, role) {
      const active = isActiveTrigger(state, key);
      return {
        ...openAttrs(state.open && active),
        'aria-describedby': role === 'tooltip' && active ? `${id}-content` : undefined,
        'data-disabled': disabled ? '' : undefined,
      };
    },
    clear,
  };
}
