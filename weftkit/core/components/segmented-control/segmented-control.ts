/** A choice out of a row of segments, with one indicator that slides to the checked one. */
import {
  type RadioGroupState,
  radioGroupApi,
  radioGroupOptions,
  radioGroupState,
  syncRadioGroup,
} from '#weftkit/core/components/radio/radio-api.ts';
import { radioSlots } from '#weftkit/core/components/radio/radio-parts.ts';
import { type Orientation, orientationOf } from '#weftkit/core/foundation/focus/collection.ts';
import { controlSlotState } from '#weftkit/core/foundation/forms/control-state.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import {
  type ActivationDirection,
  bindIndicator,
  directionBetween,
  writeBox,
} from '#weftkit/core/foundation/selection/indicator.ts';

/**
 * Adds to the radio group what the indicator needs to lie and move along the right axis.
 */
type SegmentedState = RadioGroupState & {
  orientation: Orientation;
  /** Which way the choice moved last. */
  direction: ActivationDirection;
};

/** The style properties that tell where the checked segment lies. */
export const indicatorVariables = {
  left: '--segmented-control-indicator-left',
  right: '--segmented-control-indicator-right',
  top: '--segmented-control-indicator-top',
  bottom: '--segmented-control-indicator-bottom',
  width: '--segmented-control-indicator-width',
  height: '--segmented-control-indicator-height',
};

export const segmentedControl = definePrimitive({
  name: 'segmented-control',
  options: { ...radioGroupOptions, orientation: 'string' },
  // The direction starts as none, since no choice has moved yet. The indicator's subscription
  // below sets it with each later move.
  state: (options): SegmentedState => ({
    ...radioGroupState(options),
    orientation: 'horizontal',
    direction: 'none',
  }),
  sync: (options): Partial<SegmentedState> => ({
    ...syncRadioGroup(options),
    orientation: orientationOf(options.orientation, 'horizontal'),
  }),
  // Tells the radio group's api under which part names it finds its group and its items here.
  api: (context) => radioGroupApi(context, { group: 'root', item: 'item' }),
  agent: { actions: ['setValue'], closed: true },
  slots(slot) {
    // The radio parts are reused as they are, with value and orientation added to the slot state
    // they hand out.
    const { group, item, input } = radioSlots(slot, (state) => ({
      ...controlSlotState(state),
      value: state.value,
      orientation: state.orientation,
    }));
    return {
      root: group,
      item,
      input,
      indicator: slot({
        role: 'presentation',
        selects: { stop: [], exiting: [] },
        state: ({ value, orientation, direction }) => ({ value, orientation, direction }),
        attrs: ({ orientation, direction }) => ({
          'data-orientation': orientation,
          'data-activation-direction': direction,
        }),
        // Follows the checked segment by measuring it, so the indicator depends on the segments
        // being found through the radio api.
        bind(element, { api, store }) {
          const { group, radio } = api.internal;
          const segment = (value: string | null) => (value === null ? undefined : radio(value));
          // The value that the indicator last moved for. The store already holds the new one when
          // the subscriber runs, so the former has to be remembered here.
          let shown = store.get().value;

          return bindIndicator({
            // Falls back on the parent as long as the group part is not bound.
            list: () => group() ?? element.parentElement ?? undefined,
            active: () => segment(store.get().value),
            itemSelector: '[role="radio"]',
            subscribe: (remeasure) =>
              store.subscribe(() => {
                const { value, orientation } = store.get();
                // The store also reports changes that have nothing to do with the choice, and
                // measuring for those would be wasted.
                if (value === shown) return;
                // From "a" to "c" in a row, both segments are measured as they lie now. With no
                // former or no new choice, that side is undefined.
                const from = segment(shown)?.getBoundingClientRect();
                const to = segment(value)?.getBoundingClientRect();
                // Has to come before the store is set below: if that calls this subscriber again,
                // value and shown are equal and it stops at once.
                shown = value;
                const direction = directionBetween(from, to, orientation);
                // Styles are to know the direction before the indicator moves.
                element.dataset.activationDirection = direction;
                // Keeps the state equal to the attribute just written by hand, so a later render
                // from the state doesn't bring back the former direction.
                store.set({ direction });
                remeasure();
              }),
            write: (box) => writeBox(element, indicatorVariables, box),
          });
        },
      }),
    };
  },
});
