/** A panel at its trigger, beside which the rest of the page can be used. */
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import type { SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import { initialApple } from '#weftkit/core/foundation/platform/platform.ts';
import { shortcutTrigger } from '#weftkit/core/foundation/popups/opening/shortcut-trigger.ts';
import { modalAttribute } from '#weftkit/core/foundation/popups/popup/modal-attribute.ts';
import { createPopup } from '#weftkit/core/foundation/popups/popup/popup.ts';
import type { PopupApi } from '#weftkit/core/foundation/popups/popup/popup-core.ts';
import { popoverPreset } from '#weftkit/core/foundation/popups/popup/popup-presets.ts';
import {
  extendSlot,
  popupArrow,
  popupClose,
  popupContent,
  popupDescription,
  popupTitle,
  popupViewport,
} from '#weftkit/core/foundation/popups/popup/popup-slots.ts';
import {
  dismissOptions,
  openOptions,
  popupState,
} from '#weftkit/core/foundation/popups/popup/popup-state.ts';
import type { PopupState } from '#weftkit/core/foundation/popups/popup/popup-types.ts';
import { shortcutOf, shortcutSlot } from '#weftkit/core/foundation/shortcuts/part-shortcut.ts';

/**
 * The flag is set when the state is created, and sync below leaves it alone.
 */
type PopoverState = PopupState & { apple: boolean };

/**
 * Nearly all behaviour comes from the shared popup: its options, state, API and slots. What is put
 * together here is the popover preset, the hover and presentation options, an inline prop on the
 * content and a shortcut part that looks up the trigger's shortcut once its element exists.
 */
export const popover = definePrimitive({
  name: 'popover',
  options: {
    ...openOptions,
    ...dismissOptions,
    modal: modalAttribute,
    openOnHover: 'boolean',
    delay: 'number',
    closeDelay: 'number',
    presentation: 'string',
  },
  state: (options): PopoverState => ({ ...popupState(options), apple: initialApple() }),
  // Only a given open reaches the state. Undefined leaves the popup as it is, so a popover that
  // manages itself is not closed by a render; false is a real value and is passed on.
  sync: ({ open }) => (open === undefined ? {} : { open }),
  api: (context) => createPopup(context, { preset: popoverPreset }),
  // The annotation gives the shared slot builders this popover's state, with the apple flag, and
  // the popup's API.
  slots: (slot: SlotMaker<PopoverState, PopupApi>) => ({
    trigger: shortcutTrigger(slot),
    content: extendSlot(popupContent(slot), { props: { inline: 'boolean' } }),
    viewport: popupViewport(slot),
    title: popupTitle(slot),
    description: popupDescription(slot),
    close: popupClose(slot),
    arrow: popupArrow(slot),
    shortcut: shortcutSlot(
      slot,
      (_state, { api }, element) =>
        element && shortcutOf(api.internal, 'trigger', element, { beside: true }),
    ),
  }),
  agent: { actions: ['setOpen'] },
});
