/** A trigger that a keyboard shortcut presses from anywhere in the page. */
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { onProps } from '#weftkit/core/foundation/kernel/parts.ts';
import type { SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import { adoptPlatform } from '#weftkit/core/foundation/platform/bound-keys.ts';
import { ariaKeyshortcuts } from '#weftkit/core/foundation/platform/shortcut-text.ts';
import type {
  PopupApi,
  PopupInternals,
  TriggerProps,
} from '#weftkit/core/foundation/popups/popup/popup-core.ts';
import {
  bindTrigger,
  extendSlot,
  popupTrigger,
} from '#weftkit/core/foundation/popups/popup/popup-slots.ts';
import type { PopupState } from '#weftkit/core/foundation/popups/popup/popup-types.ts';
import { bindPartShortcut } from '#weftkit/core/foundation/shortcuts/part-shortcut.ts';

export const shortcutTrigger = <
  State extends PopupState & { apple: boolean },
  Api extends PopupApi,
>(
  slot: SlotMaker<State, Api>,
) => {
  const shared = popupTrigger(slot);
  return extendSlot(shared, {
    props: { shortcut: 'string' },
    // The shared attributes are spread first, so the shortcut only adds to them. Its text depends
    // on `state.apple`, and without a shortcut the falsy prop itself is passed on.
    attrs: (state, part) => ({
      ...shared.attrs?.(state, part),
      'aria-keyshortcuts':
        part.props.shortcut && ariaKeyshortcuts(part.props.shortcut, state.apple),
    }),
    // Shortcut, disabled state and payload are read from `part.props` when they're needed rather
    // than copied here, so a press acts on the props of that moment. The release that's returned
    // ends both the trigger binding and the shortcut.
    bind(element, part) {
      adoptPlatform(part.store);
      return joinReleases([
        bindTrigger(part.store, part.key),
        bindPartShortcut(
          () => part.props.shortcut,
          (event) => shortcutPress(part.api.internal, part.key, part.props, event),
          { layer: element },
          (listener) => onProps(part, listener),
        ),
      ]);
    },
  });
};

/** Opens the popup from this trigger, or closes it. */
export function shortcutPress(
  { store, control }: PopupInternals,
  trigger: string,
  { disabled, payload }: TriggerProps,
  event: KeyboardEvent,
) {
  if (disabled) return;
  const reason = 'shortcut';
  // Closes the popup whichever trigger it was opened from: open from "a", the shortcut of "b"
  // hides it and doesn't move it. That differs from a press on another trigger, which takes the
  // popup over.
  if (store.get().open) control.hide({ reason, event });
  else control.show({ reason, event, by: 'keyboard', trigger, payload });
}
