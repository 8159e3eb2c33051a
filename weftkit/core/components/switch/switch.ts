import { isDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import {
  syncToggle,
  type ToggleState,
  toggleControl,
  toggleDataAttrs,
  toggleSlots,
  toggleState,
} from '#weftkit/core/foundation/forms/toggle-control.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';

type SwitchState = ToggleState<never>;

const switchState = (state: SwitchState) => ({
  checked: state.checked,
  disabled: isDisabled(state),
  readOnly: state.readOnly,
  required: state.required,
});

export const switchPrimitive = definePrimitive({
  name: 'switch',
  options: {
    checked: 'boolean',
    defaultChecked: 'boolean',
    onCheckedChange: 'callback',
    disabled: 'boolean',
    readOnly: 'boolean',
    required: 'boolean',
    name: 'string',
    value: 'string',
    form: 'string',
    controller: 'value',
  },
  state: toggleState<never>,
  sync: syncToggle<never>,
  api: (context) => toggleControl(context),
  agent: { actions: ['setChecked'] },
  slots: (slot) => ({
    ...toggleSlots(slot, 'switch', switchState),
    thumb: slot({ state: switchState, attrs: toggleDataAttrs }),
  }),
});
