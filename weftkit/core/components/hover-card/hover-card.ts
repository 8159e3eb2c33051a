/** More about what the pointer rests on, such as the person behind a name. */
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import type { SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import { createPopup } from '#weftkit/core/foundation/popups/popup/popup.ts';
import { isActiveTrigger } from '#weftkit/core/foundation/popups/popup/popup-attributes.ts';
import { createPopupController } from '#weftkit/core/foundation/popups/popup/popup-controller.ts';
import type { PopupApi } from '#weftkit/core/foundation/popups/popup/popup-core.ts';
import { hoverCardPreset } from '#weftkit/core/foundation/popups/popup/popup-hover-presets.ts';
import {
  placementProps,
  popupArrow,
  popupContent,
  popupTrigger,
} from '#weftkit/core/foundation/popups/popup/popup-slots.ts';
import { openOptions, popupState } from '#weftkit/core/foundation/popups/popup/popup-state.ts';
import type { PopupState } from '#weftkit/core/foundation/popups/popup/popup-types.ts';

// Unlike other popups, a card isn't disabled by its trigger, and takes no focus.
const triggerProps = { id: 'id', payload: 'value' } as const;
const contentProps = {
  ...placementProps,
  container: typed<Element | null>('value'),
  keepMounted: 'boolean',
} as const;

/**
 * A card is the shared popup run with the hover preset, plus options for both delays and for
 * switching it off. In the trigger and content slots the shared slot is spread first, so the
 * `props` and `state` given after it replace the shared ones.
 */
export const hoverCard = definePrimitive({
  name: 'hover-card',
  options: { ...openOptions, delay: 'number', closeDelay: 'number', disabled: 'boolean' },
  state: popupState,
  // Without `open` among the options the patch is empty, rather than one that carries an undefined
  // `open`.
  sync: ({ open }) => (open === undefined ? {} : { open }),
  api: (context) => createPopup(context, { preset: hoverCardPreset }),
  slots: (slot: SlotMaker<PopupState, PopupApi>) => ({
    trigger: slot<typeof triggerProps, { open: boolean }>({
      ...popupTrigger(slot),
      props: triggerProps,
      // One card can have several triggers. `open` in the state is true for the card as a whole,
      // so the key decides which trigger shows as open; the others stay closed.
      state: (state, { key }) => ({ open: state.open && isActiveTrigger(state, key) }),
    }),
    content: slot<typeof contentProps, Pick<PopupState, 'open' | 'payload'>>({
      ...popupContent(slot),
      props: contentProps,
      // Narrows the popup's state to what the content's type promises, `open` and the `payload`.
      state: ({ open, payload }) => ({ open, payload }),
    }),
    arrow: popupArrow(slot),
  }),
  agent: { actions: ['setOpen'] },
});

/** For triggers that lie elsewhere in the page, and share one card. */
export const createHoverCardController = createPopupController;
