/**
 * A few words about a control, while the pointer or the keyboard rests on it.
 *
 * Pages hold hundreds of them, and most are never seen. So a tooltip sleeps until something happens to
 * it: its slots may read the state, but not the operations.
 */

import {
  type TooltipApi,
  type TooltipState,
  tooltipApi,
} from '#weftkit/core/components/tooltip/tooltip-api.ts';
import { isNamed, keepSpokenLabel } from '#weftkit/core/components/tooltip/tooltip-labels.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { trackInput } from '#weftkit/core/foundation/kernel/modality.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import type { SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import { adoptPlatform } from '#weftkit/core/foundation/platform/bound-keys.ts';
import { initialApple } from '#weftkit/core/foundation/platform/platform.ts';
import { ariaKeyshortcuts } from '#weftkit/core/foundation/platform/shortcut-text.ts';
import {
  isActiveTrigger,
  popupContentAttrs,
} from '#weftkit/core/foundation/popups/popup/popup-attributes.ts';
import {
  bindPopupContent,
  bindTrigger,
  placementProps,
  popupArrow,
  triggerKeydown,
} from '#weftkit/core/foundation/popups/popup/popup-slots.ts';
import { openOptions, popupState } from '#weftkit/core/foundation/popups/popup/popup-state.ts';
import { shortcutSlot } from '#weftkit/core/foundation/shortcuts/part-shortcut.ts';

type Slot = SlotMaker<TooltipState, TooltipApi>;

const triggerSlot = (slot: Slot) =>
  slot({
    props: { id: 'id', payload: 'value' },
    // Several triggers can share one tooltip, so being open counts only for the trigger that is
    // active.
    state: (state, { key }) => ({ open: state.open && isActiveTrigger(state, key) }),
    attrs(state, { id, key }) {
      const { type, unnamed, shortcut, apple } = state;
      // Without a type the tooltip names its trigger only if that has no name of its own. "label"
      // always names, and any other string always describes, even where the trigger is unnamed.
      const isLabel = type === undefined ? unnamed : type === 'label';
      // A description is tied to the active trigger, but a label doesn't depend on that: a control
      // has to keep its name while the tooltip is closed.
      const describes = !isLabel && isActiveTrigger(state, key);
      return {
        type: 'button',
        'aria-labelledby': isLabel ? `${id}-content` : undefined,
        'aria-describedby': describes ? `${id}-content` : undefined,
        'aria-keyshortcuts': shortcut && ariaKeyshortcuts(shortcut, apple),
      };
    },
    on: {
      // Goes through the tooltip's own `enter` and not straight to the hover part, since only that
      // one knows of a press that still holds hovering back.
      pointerenter: (event, { key, props, api }) => api.internal.enter(event, key, props.payload),
      pointerleave: (event, { api }) => api.internal.leave(event),
      focusin: (event, { key, props, api }) => api.internal.focus?.enter(key, props.payload, event),
      focusout: (event, { api }) => api.internal.focus?.leave(event),
      keydown: (event, { el, key, props, api }) =>
        triggerKeydown(api.internal, event, el, key, props),
    },
    press: ({ key, props, api }, event) => api.internal.tooltipPress(key, props.payload, event),
    asleep(element, { store, key }) {
      adoptPlatform(store);
      // The first key press already tells how the focus came.
      trackInput();
      const release = bindTrigger(store, key);
      // `unnamed` is one value for the whole tooltip, so only the trigger that the store names may
      // write it. `isNamed` doesn't count a reference to a tooltip's content as a name, so a label
      // written by `attrs` above doesn't turn the answer around when the check runs again.
      if (store.get().trigger === key) store.set({ unnamed: !isNamed(element) });
      return release;
    },
  });

const contentProps = { ...placementProps, container: typed<Element | null>('value') } as const;

/** Always there, since triggers refer to it. */
const contentSlot = (slot: Slot) =>
  slot<typeof contentProps, Pick<TooltipState, 'open' | 'instant' | 'payload'>>({
    role: 'tooltip',
    props: contentProps,
    state: ({ open, instant, payload }) => ({ open, instant, payload }),
    // The order matters: `tabindex` comes after the spread and so wins over one from the popup
    // attributes. `data-instant` is either present or absent, and never reads "false", so a style
    // can select it by its presence alone.
    attrs: (state, { id }) => ({
      ...popupContentAttrs(state, id),
      tabindex: undefined,
      'data-instant': state.instant ? '' : undefined,
    }),
    on: { keydown: (event, { api }) => api.internal.popup.keydown(event) },
    asleep: keepSpokenLabel,
    // Needs the operations, unlike `asleep` above, which only keeps the spoken label. The group is
    // joined here too, so that sleeping tooltips have no part in it. The listeners are released
    // together with the popup's own binding.
    bind(element, part) {
      const { internal } = part.api;
      const { hover, group } = internal;
      group?.join();
      return joinReleases([
        bindPopupContent(element, internal, part.key, part),
        // No pointer meets a tooltip that was never shown.
        on(element, 'pointerenter', (event) => hover?.enter(event)),
        on(element, 'pointerleave', (event) => hover?.leaveContent(event)),
      ]);
    },
  });

/**
 * Moves the `bind` of the common shortcut slot to `asleep`, so that it runs before the tooltip
 * wakes. The trigger reads `shortcut` from the state for `aria-keyshortcuts`, and that has to be
 * right even if nobody ever sees the tooltip. `bind` is taken out of the rest, or it would be
 * registered under both names.
 */
function sleepingShortcut(slot: Slot) {
  const { bind, ...shortcut } = shortcutSlot(slot, (state) => state.shortcut);
  return slot({ ...shortcut, asleep: bind });
}

export const tooltip = definePrimitive({
  name: 'tooltip',
  options: {
    ...openOptions,
    delay: 'number',
    closeDelay: 'number',
    disabled: 'boolean',
    toggleable: 'boolean',
    closeOnPress: 'boolean',
    /** "label" names the trigger by the tooltip, anything else only describes it. */
    type: 'string',
    shortcut: 'string',
  },
  state: (options): TooltipState => ({
    ...popupState(options),
    instant: false,
    unnamed: false,
    type: undefined,
    shortcut: undefined,
    apple: initialApple(),
  }),
  // `open` is handed on only if the owner gives it, since an undefined one would overwrite what
  // the tooltip keeps by itself. `type` and `shortcut` are handed on even when undefined, so that
  // dropping the option clears them.
  sync: ({ open, type, shortcut }) => ({
    type,
    shortcut,
    ...(open !== undefined && { open }),
  }),
  // Sleeping is only for tooltips that nobody steers from outside. An `open` of false also keeps
  // it awake, since the owner then controls it.
  asleep: ({ open, defaultOpen, controller }) => open === undefined && !defaultOpen && !controller,
  api: tooltipApi,
  slots: (slot: Slot) => ({
    trigger: triggerSlot(slot),
    content: contentSlot(slot),
    arrow: popupArrow(slot),
    shortcut: sleepingShortcut(slot),
  }),
  agent: { actions: ['setOpen'] },
});
