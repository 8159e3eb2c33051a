/*
 * Declares the listbox as a primitive: a root, its options and the smaller parts around them, all
 * drawn from one state. The parts hold no logic of their own; keys, focus and presses go to the
 * api's `internal` methods, which change the state, and the attributes are then derived from it.
 * Focus belongs to the options, of which one at a time has tabindex 0. The root takes focus only
 * in passing and hands it on to that option.
 */
import {
  type ListboxApi,
  type ListboxState,
  listboxApi,
  listboxOptions,
  listboxState,
  syncListbox,
} from '#weftkit/core/components/listbox/listbox-api.ts';
import {
  controlDataAttrs,
  controlSlotState,
} from '#weftkit/core/foundation/forms/control-state.ts';
import { isDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import type { PartView, SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import {
  hiddenInputPart,
  valueInputPart,
} from '#weftkit/core/foundation/lists/choice/list-form.ts';
import { listStepKeys } from '#weftkit/core/foundation/lists/engine/list-keys.ts';
import { optionId } from '#weftkit/core/foundation/lists/engine/option-id.ts';
import { itemIconPart, optionIcon } from '#weftkit/core/foundation/lists/parts/item-icons.ts';
import {
  bindItem,
  listItemProps,
  positionAttrs,
} from '#weftkit/core/foundation/lists/parts/list-items.ts';
import {
  groupLabelPart,
  itemIndicatorPart,
  optionGroupPart,
  optionSeparatorPart,
} from '#weftkit/core/foundation/lists/parts/list-parts.ts';

/** A list to choose from that always shows. */
export const listbox = definePrimitive({
  name: 'listbox',
  options: listboxOptions,
  state: listboxState,
  sync: syncListbox,
  live: ['highlighted', 'labels'],
  api: listboxApi,
  agent: { actions: ['setValue', 'clear', 'selectAll'], closed: true },
  slots: listboxSlots,
});

type Option = PartView<
  ListboxApi,
  { readonly value: unknown; readonly disabled?: boolean | undefined }
>;

/**
 * Used by the item's `state` and again by its `attrs`, so that both agree on what is selected and
 * disabled. A disabled list disables each option, whatever the option's own prop says.
 */
function optionState(state: ListboxState, { key, props, api }: Option) {
  return {
    highlighted: state.highlighted === key,
    selected: api.internal.isSelected(key, props.value),
    disabled: props.disabled || isDisabled(state),
  };
}

function listboxSlots(slot: SlotMaker<ListboxState, ListboxApi>) {
  return {
    root: slot({
      role: 'listbox',
      // Has to match what `onKeyDown` handles. A horizontal list names all four arrows: Left and
      // Right go along the options, Up and Down go between rows when they wrap.
      keys: ({ orientation }) => [
        ...(orientation === 'vertical'
          ? listStepKeys
          : ['ArrowLeft', 'ArrowRight', 'ArrowUp', 'ArrowDown']),
        'Home',
        'End',
        'Enter',
        ' ',
        'ctrl+a',
        'typeahead',
      ],
      selects: { highlighted: [], listing: [], stop: [] },
      state: (state, { api }) => ({
        ...controlSlotState(state),
        value: state.value,
        orientation: state.orientation,
        items: api.internal.listbox.visibleData()?.data ?? [],
      }),
      attrs: (state) => ({
        // It takes the focus only when the option that had it goes.
        tabindex: '-1',
        'aria-orientation': state.orientation,
        'aria-multiselectable': state.multiple ? 'true' : undefined,
        'aria-required': state.required ? 'true' : undefined,
        'aria-readonly': state.readOnly ? 'true' : undefined,
        'aria-disabled': isDisabled(state) ? 'true' : undefined,
        'data-orientation': state.orientation,
        ...controlDataAttrs(state),
      }),
      on: {
        keydown: (event, { api }) => api.internal.onKeyDown(event),
        focusin(event, { el, api }) {
          // `focusin` bubbles up from the options too, so only focus on the root itself is passed
          // on. Without the check, focusing any option by pointer or script would jump back to the
          // stop.
          if (event.target === el) api.focus();
        },
        focusout: (event, { el, api }) => api.internal.onFocusOut(event, el),
      },
    }),

    item: slot({
      role: 'option',
      focus: 'roving',
      props: listItemProps,
      selects: {
        highlighted: ({ key }) => [key],
        listing: ({ key }) => [key],
        // Moving the stop from a to b concerns these two options alone, so each item names just
        // its own key here, as it does for the highlight.
        stop: ({ key }) => [key],
        value: [],
        items: [],
        mounts: [],
        icons: [],
        groupLabels: [],
        labels: [],
      },
      state: optionState,
      attrs(state, part) {
        const { id, key, props, api } = part;
        const { selected, disabled } = optionState(state, part);
        // When the whole list is disabled even the stop gets -1, and Tab passes the list by. A
        // single disabled option keeps 0 if it is the stop, so it can still be reached and read
        // out.
        return {
          id: optionId(id, key),
          tabindex: state.stop === key && !isDisabled(state) ? '0' : '-1',
          'aria-selected': String(selected),
          'aria-disabled': disabled ? 'true' : undefined,
          ...positionAttrs(props.index, api.internal.listbox),
          'data-selected': selected ? '' : undefined,
          'data-disabled': disabled ? '' : undefined,
        };
      },
      // Kept apart from `attrs` because the highlight changes with each step through the list,
      // while the attributes above do not depend on it.
      live: ({ highlighted }, { key }) => ({
        'data-highlighted': highlighted === key ? '' : undefined,
      }),
      on: { focusin: (event, { key, api }) => api.internal.onFocusIn(key, event) },
      // Passes the press on unchecked: `choose` itself turns away disabled options and a locked
      // list, and the Enter key takes the same way.
      press: ({ key, api }, event) => api.internal.choose(key, event),
      bind: (element, part) => bindItem(element, part),
    }),

    'item-icon': itemIconPart(slot, {
      ...optionIcon,
      // An icon that names no item has no option to belong to and is not registered.
      register: (icon, { props, api }) =>
        props.item === undefined ? undefined : api.internal.icons.register(props.item, icon),
    }),
    'item-indicator': slot({
      ...itemIndicatorPart(slot),
      selects: { highlighted: [], listing: ({ props }) => [props.item], stop: [], value: [] },
    }),
    group: optionGroupPart(slot),
    'group-label': groupLabelPart(slot),
    separator: optionSeparatorPart(slot),
    'form-input': hiddenInputPart(slot, 'form-input'),
    'value-input': valueInputPart(slot),
  };
}
