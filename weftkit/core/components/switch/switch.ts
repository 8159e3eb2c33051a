/*
 * A two-state control assembled from the shared toggle machinery, which supplies its state,
 * syncing, API and common slots. The definition adds a thumb slot to those slots. Both take their
 * state from `switchState`, so the thumb reports the same `checked` value as the toggle around it.
 */
import { controlSlotState } from '#weftkit/core/foundation/forms/control-state.ts';
import {
  syncToggle,
  type ToggleState,
  toggleControl,
  toggleDataAttrs,
  toggleOptions,
  toggleSlots,
  toggleState,
} from '#weftkit/core/foundation/forms/toggle-control.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';

type SwitchState = ToggleState<never>;

const switchState = (state: SwitchState) => ({
  checked: state.checked,
  ...controlSlotState(state),
});

export const switchPrimitive = definePrimitive({
  name: 'switch',
  options: {
    checked: 'boolean',
    defaultChecked: 'boolean',
    ...toggleOptions,
  },
  state: toggleState<never>,
  sync: syncToggle<never>,
  api: (context) => toggleControl(context),
  controlled: ['checked'],
  agent: { actions: ['setChecked'] },
  slots: (slot) => ({
    ...toggleSlots(slot, 'switch', switchState),
    thumb: slot({ state: switchState, attrs: toggleDataAttrs }),
  }),
});
