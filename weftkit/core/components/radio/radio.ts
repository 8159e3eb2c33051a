/*
 * Defines a radio group as a primitive with four slots. Three come from the shared radio slots,
 * and the indicator, the mark inside a radio, is added here. Choices go through the api into the
 * store, and the indicator reads the store to tell whether it is shown, leaving or gone.
 */
import {
  itemData,
  itemState,
  radioGroupApi,
  radioGroupOptions,
  radioGroupState,
  syncRadioGroup,
} from '#weftkit/core/components/radio/radio-api.ts';
import { radioSlots } from '#weftkit/core/components/radio/radio-parts.ts';
import { bindMark } from '#weftkit/core/foundation/forms/checkable.ts';
import { controlSlotState } from '#weftkit/core/foundation/forms/control-state.ts';
import { checkedAttrs } from '#weftkit/core/foundation/kernel/attributes.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';

export const radioGroup = definePrimitive({
  name: 'radio',
  options: radioGroupOptions,
  state: radioGroupState,
  sync: syncRadioGroup,
  // Tells the api under which slot names to find its parts. They must match the keys that `slots`
  // returns, where the radio is called `root`.
  api: (context) => radioGroupApi(context, { group: 'group', item: 'root' }),
  agent: { actions: ['setValue'], closed: true },
  slots(slot) {
    const { group, item, input } = radioSlots(slot, (state) => ({
      ...controlSlotState(state),
      value: state.value,
    }));
    return {
      group,
      root: item,
      input,
      indicator: slot({
        props: { value: { kind: 'string', from: 'root.value' }, keepMounted: 'boolean' },
        selects: { value: ({ key }) => [key], exiting: ({ key }) => [key], stop: [] },
        // The indicator has no `disabled` of its own, so it asks for the props of the radio with
        // its key.
        state: (state, { key, api }) => itemState(state, key, api.internal.itemProps(key)),
        // When the choice goes from "a" to "b", the mark of "b" appears at once, while that of "a"
        // stays as long as `exiting` lists it.
        present: ({ value, exiting }, { key, props }) =>
          props.keepMounted || value === key || exiting.includes(key),
        attrs: (state, { key, api }) => itemData(state, key, api.internal.itemProps(key)),
        bind: (element, part) =>
          bindMark(element, {
            shown: () => part.store.get().value === part.key,
            hasChanged: part.api.isChanged,
            leaves: () => part.props.keepMounted || part.store.get().exiting.includes(part.key),
            attrs: () => checkedAttrs(part.store.get().value === part.key),
            left: () => part.api.internal.finishExit(part.key),
            subscribe: part.store.subscribe,
          }),
      }),
    };
  },
});
