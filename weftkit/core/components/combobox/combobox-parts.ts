/*
 * Describes every part of a combobox to the kernel: which attributes follow from the state, when a
 * part is present, and where its events go. The handlers hold little logic of their own; they hand
 * typing, keys, hovering and choices to `api.internal`, whose changes to the store come back as
 * new attributes. `inlineInput` decides whether the field or the trigger acts as the control, and
 * with it where the focus stays on a press. Label, field and list refer to one another by ids
 * built from the same `id`, so a suffix must change everywhere at once.
 */
import type { ComboboxApi } from '#weftkit/core/components/combobox/combobox-api.ts';
import {
  bindComboboxInput,
  onInputFocusOut,
  wasLabelClicked,
} from '#weftkit/core/components/combobox/combobox-input.ts';
import type { ComboboxState } from '#weftkit/core/components/combobox/combobox-state.ts';
import { controlDataAttrs, isLocked } from '#weftkit/core/foundation/forms/control-state.ts';
import { isDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { openAttrs } from '#weftkit/core/foundation/kernel/attributes.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import type { PartView, SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import { formatLabels } from '#weftkit/core/foundation/lists/choice/format-labels.ts';
import {
  hiddenInputPart,
  rootPart,
  valueInputPart,
} from '#weftkit/core/foundation/lists/choice/list-form.ts';
import { listStepKeys } from '#weftkit/core/foundation/lists/engine/list-keys.ts';
import { optionId } from '#weftkit/core/foundation/lists/engine/option-id.ts';
import {
  indicatorSelects,
  inputState,
  listContentPart,
  listId,
  listPart,
  optionSelects,
} from '#weftkit/core/foundation/lists/listbox-popup/list-popup-parts.ts';
import { pressKeepsFocus } from '#weftkit/core/foundation/lists/parts/field-focus.ts';
import { listName } from '#weftkit/core/foundation/lists/parts/field-name.ts';
import { itemTextPart } from '#weftkit/core/foundation/lists/parts/item-text.ts';
import {
  bindItem,
  listItemProps,
  positionAttrs,
} from '#weftkit/core/foundation/lists/parts/list-items.ts';
import {
  emptyPart,
  groupLabelPart,
  itemIndicatorPart,
  optionGroupPart,
  optionSeparatorPart,
  statusPart,
} from '#weftkit/core/foundation/lists/parts/list-parts.ts';
import { flagWhileBound, settleFlag } from '#weftkit/core/foundation/platform/bound-keys.ts';
import { openerOf } from '#weftkit/core/foundation/popups/opening/opener.ts';
import { popupArrow, popupViewport } from '#weftkit/core/foundation/popups/popup/popup-slots.ts';
import { bindPageLocale, localeOf } from '#weftkit/core/foundation/text/locale.ts';

type Item = PartView<
  ComboboxApi,
  { readonly value: unknown; readonly disabled?: boolean | undefined }
>;

/**
 * The state keys that `ComboboxState` adds to the shared list state. Items and their indicators
 * both spread them into `selects`, so one table keeps the two alike.
 */
const own = {
  dirty: [],
  labeled: [],
  fieldName: [],
  inlineInput: [],
  maxSelected: [],
  pending: [],
  error: [],
} as const;

const nameOf = (state: ComboboxState, { id }: PartView) => listName(state, id);

/**
 * Serves both the item's `state` and its `attrs`, so that what is rendered and what is announced
 * agree. A full selection counts as disabled: with `disabled` unset and `maxReached` true, the
 * result is `disabled: true`, which also sets `aria-disabled`.
 */
function itemState({ highlighted }: ComboboxState, { key, props, api }: Item) {
  const { isSelected, maxReached } = api.internal;
  const isFull = maxReached(key, props.value);
  return {
    selected: isSelected(key, props.value),
    maxReached: isFull,
    highlighted: highlighted === key,
    disabled: !!props.disabled || isFull,
  };
}

export function comboboxSlots(slot: SlotMaker<ComboboxState, ComboboxApi>) {
  return {
    root: rootPart(slot),

    label: slot({
      attrs: (state, { id }) => ({
        id: `${id}-label`,
        for: `${id}-input`,
        ...controlDataAttrs(state),
      }),
      // A label rendered as another element, or one without a field, gets no help from the
      // browser, so the focus is moved by hand.
      press({ el, api }) {
        // The browser focuses the field of a native label by itself.
        if (!(el instanceof HTMLLabelElement && el.control)) api.focus();
      },
      // The field sets `aria-labelledby` only while this flag is on; otherwise it would point to
      // an id that no element has.
      bind: (_element, { store }) => flagWhileBound(store, 'labeled'),
    }),

    input: slot({
      role: 'combobox',
      focus: 'native',
      // Backspace and the sideways arrows leave the text only to reach chosen values, so they
      // count only with `multiple`. Both arrows are listed because the one that leads to the chips
      // depends on the writing direction.
      keys: ({ multiple }) => [
        ...listStepKeys,
        'Enter',
        'Tab',
        ...(multiple ? ['Backspace', 'ArrowLeft', 'ArrowRight'] : []),
      ],
      selects: { listing: [] },
      state: inputState,
      attrs: (state, { id }) => ({
        id: `${id}-input`,
        type: 'text',
        value: state.query,
        autocomplete: 'off',
        autocapitalize: 'none',
        spellcheck: 'false',
        'aria-autocomplete': 'list',
        'aria-expanded': String(state.open),
        'aria-controls': state.mounted ? listId(state, id) : undefined,
        'aria-labelledby': state.labeled ? `${id}-label` : undefined,
        'aria-required': state.required ? 'true' : undefined,
        readonly: state.readOnly ? '' : undefined,
        disabled: isDisabled(state) ? '' : undefined,
        ...openAttrs(state.open),
        ...controlDataAttrs(state),
      }),
      // The focus can stay in the field while this names the current option. It stands apart from
      // `attrs` because it follows the highlight, which the definition lists as live.
      live: (state, { api }) => ({ 'aria-activedescendant': api.internal.activeDescendant(state) }),
      on: {
        input: (event, { el, api }) => api.internal.typed((el as HTMLInputElement).value, event),
        keydown: (event, { api }) => api.internal.onInputKeyDown(event),
        focusout: onInputFocusOut,
      },
      // Opens but never closes, so a press in the text of an open combobox can still place the
      // caret. A click that comes from the label only focuses.
      press({ el, api, store }, event) {
        if (store.get().open || wasLabelClicked(el)) return;
        api.internal.control.show({ reason: 'trigger-press', event, by: openerOf(event) });
      },
      bind: bindComboboxInput,
    }),

    /** The button beside the field, or the control itself where the field stands in the popup. */
    trigger: slot({
      selects: { highlighted: [], listing: [] },
      // Compared with false on purpose: `inlineInput` is null until the parts are bound, and null
      // must not yet make the trigger the control.
      state: (state) => ({ ...inputState(state), isControl: state.inlineInput === false }),
      // Beside an inline field the button leaves the tab order, since the field is the tab stop
      // already. Otherwise it keeps its natural place, being the control.
      attrs: (state, { id }) => ({
        type: 'button',
        tabindex: state.inlineInput ? '-1' : undefined,
        'aria-haspopup': 'listbox',
        'aria-expanded': String(state.open),
        'aria-controls': state.mounted ? listId(state, id) : undefined,
        disabled: isDisabled(state) ? '' : undefined,
        ...openAttrs(state.open),
        ...controlDataAttrs(state),
      }),
      on: {
        // Only beside an inline field does the press leave the focus alone; as the control itself,
        // the trigger has to be able to take it.
        pointerdown(event, part) {
          if (part.store.get().inlineInput) pressKeepsFocus.pointerdown(event, part);
        },
        mousedown(event, part) {
          if (part.store.get().inlineInput) pressKeepsFocus.mousedown(event, part);
        },
        keydown: (event, { api }) => api.internal.onTriggerKeyDown(event),
      },
      // `open` is read before the focus moves, so the choice between hiding and showing rests on
      // the state at the time of the press.
      press({ api, store }, event) {
        const { open, inlineInput } = store.get();
        const { control, focusControl } = api.internal;
        if (inlineInput) focusControl({ preventScroll: true });
        const request = { reason: 'trigger-press', event };
        if (open) control.hide(request);
        else control.show({ ...request, by: openerOf(event) });
      },
      // Ends the undecided null of `inlineInput`. The labels are prepared in a microtask, after
      // the synchronous work that binds this part has finished.
      bind(element, { store, api }) {
        settleFlag(store, 'inlineInput');
        bindPageLocale(element, (pageLocale) => store.set({ pageLocale }));
        queueMicrotask(api.internal.prepareForLabels);
      },
    }),

    content: listContentPart(slot, nameOf),
    viewport: popupViewport(slot),
    /** Where the field stands in a bottom sheet. */
    header: slot({ present: ({ presentation, open }) => presentation === 'sheet' && open }),
    list: listPart(slot, nameOf),

    item: slot({
      role: 'option',
      focus: 'active-descendant',
      props: listItemProps,
      selects: { ...optionSelects, ...own, focusInList: [true, false] },
      state: itemState,
      // An option that doesn't match the query stays rendered and is only hidden. An empty string
      // sets a bare attribute here and undefined leaves it out. The tabindex of -1 lets a script
      // focus the option while the focus is in the list, without adding a tab stop.
      attrs(state, part) {
        const { id, key, props, api } = part;
        const { selected, disabled } = itemState(state, part);
        return {
          id: optionId(id, key),
          tabindex: state.focusInList ? '-1' : undefined,
          'aria-selected': String(selected),
          'aria-disabled': disabled ? 'true' : undefined,
          ...positionAttrs(props.index, api.internal.listbox),
          hidden: api.internal.listbox.matches(key, props) ? undefined : '',
          'data-selected': selected ? '' : undefined,
          'data-disabled': disabled ? '' : undefined,
        };
      },
      direct: ['hidden'],
      live: ({ highlighted }, { key }) => ({
        'data-highlighted': highlighted === key ? '' : undefined,
      }),
      on: {
        ...pressKeepsFocus,
        pointermove: (event, { key, api }) => api.internal.hover(key, event),
      },
      press: ({ key, api }, event) => api.internal.choose(key, event),
      bind: (element, part) => bindItem(element, part),
    }),

    'item-text': itemTextPart(slot),
    'item-indicator': slot({
      ...itemIndicatorPart(slot),
      selects: { ...indicatorSelects, ...own },
    }),
    group: optionGroupPart(slot),
    'group-label': groupLabelPart(slot),
    separator: optionSeparatorPart(slot),
    empty: emptyPart(slot),
    status: statusPart(slot),

    clear: slot({
      props: { keepMounted: 'boolean' },
      // Text alone is enough: with no value and the query "fi" the button shows. A locked combobox
      // hides it unless `keepMounted` is set, which overrides both conditions.
      present(state, { props, api }) {
        const isFilled = api.internal.serialized().length > 0 || state.query !== '';
        return !!props.keepMounted || (isFilled && !isLocked(state));
      },
      attrs: (state) => ({
        type: 'button',
        disabled: isDisabled(state) ? '' : undefined,
        'data-disabled': isLocked(state) ? '' : undefined,
      }),
      on: pressKeepsFocus,
      // Clearing can remove this very button, as nothing is left to clear, so the focus goes to
      // the control instead of being lost with it.
      press({ api }, event) {
        api.clear({ reason: 'clear-press', event });
        api.internal.focusControl({ preventScroll: true });
      },
    }),

    value: slot({
      props: { maxLabels: 'number', getMoreLabel: typed<(count: number) => string>('value') },
      selects: { highlighted: [], listing: [] },
      // The labels are joined in the reader's locale, which is why the trigger stores the page's
      // locale when it binds.
      state(state, { props, api }) {
        const labels = api.internal.labels();
        return { value: state.value, labels, label: formatLabels(labels, props, localeOf(state)) };
      },
    }),

    arrow: popupArrow(slot),
    'form-input': hiddenInputPart(slot, 'form-input'),
    'value-input': valueInputPart(slot),
  };
}
