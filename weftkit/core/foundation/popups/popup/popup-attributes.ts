/** What the triggers and the content of every popup carry. */
import { openAttrs } from '#weftkit/core/foundation/kernel/attributes.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';
import type { TriggerProps } from '#weftkit/core/foundation/popups/popup/popup-core.ts';
import type { AnyPopupState } from '#weftkit/core/foundation/popups/popup/popup-types.ts';

/** Whether a trigger is the one that the popup opened from, or would. */
export const isActiveTrigger = ({ trigger = null }: AnyPopupState, key: string) =>
  trigger === null || trigger === key;

/**
 * Several triggers can share one popup. While it's open with `trigger` "a", the trigger with the
 * key "b" says `aria-expanded="false"` and gets neither an id nor `aria-controls`.
 */
export function popupTriggerAttrs(
  state: AnyPopupState,
  id: string,
  haspopup: string | undefined,
  key = '',
): Attributes {
  const active = isActiveTrigger(state, key);
  const open = state.open && active;
  return {
    id: active ? `${id}-trigger` : undefined,
    'aria-haspopup': haspopup,
    'aria-expanded': String(open),
    'aria-controls': active && state.mounted ? `${id}-content` : undefined,
    ...openAttrs(open),
  };
}

export function disabledTriggerAttrs({
  disabled,
  focusableWhenDisabled,
}: TriggerProps): Attributes {
  if (!disabled) return {};
  // The `disabled` attribute would also take the focus away, so a trigger that stays focusable
  // gets `aria-disabled` instead. That stops no press by itself: whoever handles presses has to
  // check.
  return {
    disabled: focusableWhenDisabled ? undefined : '',
    'aria-disabled': focusableWhenDisabled ? 'true' : undefined,
    'data-disabled': '',
  };
}

/**
 * `hidden` follows `mounted`, not `open`, so that closing content stays visible until its exit is
 * over.
 */
export const popupContentAttrs = ({ open, mounted }: AnyPopupState, id: string): Attributes => ({
  id: `${id}-content`,
  tabindex: '-1',
  hidden: mounted ? undefined : '',
  ...openAttrs(open),
});
