/*
 * Puts press handling, instant opening and spoken text on top of a popup made with the tooltip
 * preset. Presses and pointer moves come in through `internal` and end in the popup's control or
 * its hover part. Two flags in the closure link these calls: a pointer press that closes holds
 * hovering back until the pointer leaves, and a press that opens a closed tooltip has its text
 * spoken once the open state changes.
 */
import { announce } from '#weftkit/core/foundation/focus/announce.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { openerOf } from '#weftkit/core/foundation/popups/opening/opener.ts';
import { createPopup } from '#weftkit/core/foundation/popups/popup/popup.ts';
import type { PopupApi, PopupInternals } from '#weftkit/core/foundation/popups/popup/popup-core.ts';
import { tooltipPreset } from '#weftkit/core/foundation/popups/popup/popup-hover-presets.ts';
import type {
  PopupOptions,
  PopupState,
} from '#weftkit/core/foundation/popups/popup/popup-types.ts';
import { textOf } from '#weftkit/core/foundation/text/typeahead.ts';

export type TooltipState = PopupState & {
  /** It opened without delay, since another one was just there. */
  instant: boolean;
  /** Its trigger has no name of its own. */
  unnamed: boolean;
  type: string | undefined;
  shortcut: string | undefined;
  apple: boolean;
};

type TooltipOptions = PopupOptions & {
  readonly toggleable?: boolean | undefined;
  readonly closeOnPress?: boolean | undefined;
};

export interface TooltipApi extends PopupApi {
  readonly internal: PopupInternals & {
    tooltipPress(trigger: string, payload: unknown, event: Event): void;
    enter(event: PointerEvent, trigger: string, payload: unknown): void;
    leave(event: PointerEvent): void;
  };
}

export function tooltipApi(context: PrimitiveContext<TooltipOptions, TooltipState>): TooltipApi {
  const { store, options } = context;
  /** The pointer rests on what it pressed, and has seen the tooltip. */
  let isPressed = false;
  let isAnnounced = false;

  const api = createPopup(context, {
    preset: tooltipPreset,
    rules: () => ({
      onOpenChange(open) {
        // Speaking waits for a microtask, until the code that changed the state has run to its
        // end. The flag is cleared at each change, so a later opening by hover stays silent.
        if (open && isAnnounced) queueMicrotask(speak);
        isAnnounced = false;
      },
      // `group` may be read here although it is destructured further down, since this runs only
      // when the tooltip shows. Without a group nothing is instant.
      onShow: () => store.set({ instant: group?.instant() ?? false }),
    }),
  });
  const { internal } = api;
  const { popup, control, hover, group } = internal;

  const speak = () => {
    const content = popup.element();
    if (content) announce(textOf(content).trim(), { doc: content.ownerDocument });
  };

  return {
    ...api,
    internal: Object.assign(internal, {
      tooltipPress(trigger: string, payload: unknown, event: Event) {
        const { toggleable, closeOnPress = true, disabled } = options();
        const reason = 'trigger-press';
        const by = openerOf(event);
        const { open } = store.get();
        if (!toggleable) {
          if (!closeOnPress) return;
          hover?.clear();
          // Only a pointer press blocks `enter`, and `leave` lifts that again. After a key press
          // the pointer may still open the tooltip.
          isPressed = by === 'pointer';
          control.hide({ reason, event });
        } else if (open && popup.opener() !== 'hover') {
          control.hide({ reason, event });
        } else if (!disabled) {
          // Set before `show`, since `onOpenChange` reads it. An open tooltip leaves it false, or
          // the flag could wait for some later opening.
          isAnnounced = !open;
          control.show({ reason, event, by, trigger, payload });
        }
      },
      enter(event: PointerEvent, trigger: string, payload: unknown) {
        if (!isPressed) hover?.enter(event, trigger, payload);
      },
      leave(event: PointerEvent) {
        isPressed = false;
        hover?.leave(event);
      },
    }),
  };
}
