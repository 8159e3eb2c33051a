/*
 * Describes the parts of a select: state becomes roles and attributes, and events become calls on
 * `api.internal`, where the value, the popup and the keys are handled. Parts find each other
 * through ids built from one shared `id`, such as the trigger's and the label's. They also share
 * flags in the store: `labeled`, `listed` and `searchable` follow whether the label, the inner
 * list and the search field are bound. Other parts read these flags to decide who carries the
 * listbox role, the name, the keys and the active descendant, so binding or removing one part
 * changes the attributes of others.
 */
import type { SelectApi, SelectState } from '#weftkit/core/components/select/select-api.ts';
import { accessibleName } from '#weftkit/core/foundation/focus/accessible-name.ts';
import {
  controlDataAttrs,
  controlSlotState,
  isLocked,
} from '#weftkit/core/foundation/forms/control-state.ts';
import { isDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { openAttrs } from '#weftkit/core/foundation/kernel/attributes.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import type { Attributes, PartView, SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import { formatLabels } from '#weftkit/core/foundation/lists/choice/format-labels.ts';
import {
  hiddenInputPart,
  rootPart,
  valueInputPart,
} from '#weftkit/core/foundation/lists/choice/list-form.ts';
import { listStepKeys } from '#weftkit/core/foundation/lists/engine/list-keys.ts';
import { optionId } from '#weftkit/core/foundation/lists/engine/option-id.ts';
import {
  bindListContent,
  contentAttrs,
  contentSelects,
  indicatorSelects,
  isContentPresent,
  listAttrs,
  listContentProps,
  listId,
  listPopupContentState,
  optionSelects,
} from '#weftkit/core/foundation/lists/listbox-popup/list-popup-parts.ts';
import { pressKeepsFocus } from '#weftkit/core/foundation/lists/parts/field-focus.ts';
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
import { popupArrow, popupViewport } from '#weftkit/core/foundation/popups/popup/popup-slots.ts';
import { bindPageLocale, localeOf } from '#weftkit/core/foundation/text/locale.ts';

type View = PartView<SelectApi>;
type ValueProps = {
  readonly placeholder?: string | undefined;
  readonly maxLabels?: number | undefined;
  readonly getMoreLabel?: ((count: number) => string) | undefined;
};

const LIST_KEYS = [...listStepKeys, 'Home', 'End', 'Enter', ' ', 'Tab', 'typeahead'];

/**
 * Goes by the serialized value, while `valueState` goes by the labels. The placeholder marks on
 * the trigger and the value element come from here; the slot state of the value part comes from
 * there.
 */
const isChosen = ({ api }: View) => api.internal.serialized().length > 0;

/**
 * `disabled` stands after the spread so that it has the last word: the trigger's own prop or a
 * disabled select is enough to set it.
 */
const triggerState = (state: SelectState, part: View, disabled: boolean | undefined) => ({
  open: state.open,
  ...controlSlotState(state),
  disabled: disabled || isDisabled(state),
  placeholder: !isChosen(part),
});

/** Names the list by the select's label, or as its trigger is named. */
function listName({ open, labeled }: SelectState, { id, api }: PartView): Attributes {
  if (labeled) return { 'aria-labelledby': `${id}-label` };
  // `labeled` has three cases: true, false and not yet decided. The trigger's name is only
  // computed for an open list that surely has no label. In the undecided case, while closed, or
  // when the computed name is empty, the list points to the trigger's id instead.
  const trigger =
    open && labeled === false ? (api as SelectApi).internal.triggerElement() : undefined;
  const label = trigger && accessibleName(trigger);
  return label ? { 'aria-label': label } : { 'aria-labelledby': `${id}-trigger` };
}

/**
 * Used for the slot state and for the text written in `bind`, so both show the same label. With no
 * labels, `placeholder` is true.
 */
function valueState(state: SelectState, { api }: View, { maxLabels, getMoreLabel }: ValueProps) {
  const labels = api.internal.labels();
  const label = formatLabels(labels, { maxLabels, getMoreLabel }, localeOf(state));
  return { value: state.value, label, labels, placeholder: !labels.length };
}

export function selectSlots(slot: SlotMaker<SelectState, SelectApi>) {
  // Spread last into `selects` of the item and its indicator, so these empty lists replace entries
  // of the same names in the shared sets. The item's own `state`, `attrs` and `live` read none of
  // these keys; a function that starts to read one needs its entry here reconsidered.
  const own = { autoComplete: [], labeled: [], searchable: [], virtualFocus: [], placeholder: [] };
  return {
    root: rootPart(slot, { focusOnSelfClick: true }),

    label: slot({
      attrs: (state, { id }) => ({ id: `${id}-label`, ...controlDataAttrs(state) }),
      press: ({ api }) => api.focus(),
      // The trigger and the list refer to this label's id only on the strength of this flag, so
      // they don't keep pointing to a label that is gone.
      bind: (_element, { store }) => flagWhileBound(store, 'labeled'),
    }),

    trigger: slot({
      role: 'combobox',
      focus: 'native',
      // With virtual focus the trigger keeps the focus while the list is open, so it has to answer
      // the list's keys too, Tab included. Otherwise it needs only those that open the select or
      // choose by typing.
      keys: ({ virtualFocus }) =>
        virtualFocus
          ? LIST_KEYS
          : ['ArrowDown', 'ArrowUp', 'Home', 'End', 'Enter', ' ', 'typeahead'],
      props: { disabled: 'boolean', named: 'boolean' },
      selects: { listing: [] },
      state: (state, part) => triggerState(state, part, part.props.disabled),
      attrs(state, part) {
        const { id, props } = part;
        // Computed by the same function as the slot state, so the attributes can't disagree with
        // it.
        const { disabled, placeholder } = triggerState(state, part, props.disabled);
        // Until `labeled` is decided, a label is assumed unless the `named` prop says that the
        // trigger has a name of its own. Once it is false, the reference is dropped, as it would
        // point to no element.
        const labeled = state.labeled ?? !props.named;
        return {
          id: `${id}-trigger`,
          type: 'button',
          'aria-haspopup': 'listbox',
          'aria-expanded': String(state.open),
          'aria-controls': state.mounted ? listId(state, id) : undefined,
          'aria-labelledby': labeled ? `${id}-label` : undefined,
          'aria-readonly': state.readOnly ? 'true' : undefined,
          'aria-required': state.required ? 'true' : undefined,
          disabled: disabled ? '' : undefined,
          'data-placeholder': placeholder ? '' : undefined,
          ...openAttrs(state.open),
          ...controlDataAttrs(state),
          'data-disabled': disabled ? '' : undefined,
        };
      },
      direct: ['aria-labelledby'],
      // The active descendant belongs on the element that has the focus. With a search field that
      // is the field, which sets the attribute itself, so the trigger leaves it out.
      live: (state, { api }) => ({
        'aria-activedescendant':
          state.virtualFocus && !state.searchable
            ? api.internal.activeDescendant(state)
            : undefined,
      }),
      on: {
        keydown: (event, { el, api }) => api.internal.onTriggerKeyDown(event, el),
        pointerdown(event, { el, props, api, store }) {
          // Only the main button of a mouse or pen acts on the way down. Touch waits for the click
          // in `press`, since a finger that goes down may be starting to scroll.
          const usable = !props.disabled && !isDisabled(store.get());
          if (event.button === 0 && event.pointerType !== 'touch' && usable) {
            api.internal.pointerPress(el, event);
          }
        },
        // Hovering or focusing already prepares the select, ahead of the press or key that may
        // open it.
        pointerenter: (_event, { api }) => api.internal.prepare(),
        focusin: (_event, { api }) => api.internal.prepare(),
      },
      press({ props, api, store }, event) {
        // The click that follows an already handled pointer press is swallowed here. Without this,
        // one mouse press would open the select and its click would close it again.
        if (props.disabled || api.internal.consumePressClick(event)) return;
        const request = { reason: 'trigger-press', event };
        if (store.get().open) api.internal.control.hide(request);
        else api.internal.control.show(request);
      },
      bind(element, { store, api }) {
        settleFlag(store, 'labeled');
        bindPageLocale(element, (pageLocale) => store.set({ pageLocale }));
        // Waits until the running synchronous work is done, so that parts bound in the same go are
        // in place before the labels are prepared.
        queueMicrotask(api.internal.prepareForLabels);
      },
    }),

    value: slot({
      props: {
        placeholder: 'string',
        maxLabels: 'number',
        getMoreLabel: typed<(count: number) => string>('value'),
        text: 'boolean',
      },
      selects: { highlighted: [], listing: [] },
      state: (state, part) => valueState(state, part, part.props),
      attrs: (_state, part) => ({
        id: `${part.id}-value`,
        'data-placeholder': isChosen(part) ? undefined : '',
      }),
      // Only with the `text` prop does this part write its own text; otherwise its content is left
      // to whoever renders it. It writes once at binding and then on store changes, until the
      // returned release is called.
      bind(element, part) {
        if (!part.props.text) return undefined;
        const write = () => {
          const state = part.store.get();
          const { label, placeholder } = valueState(state, part, part.props);
          // The part's own placeholder wins over that of the select. With no labels, no own
          // placeholder and "Pick one" in the state, the text is "Pick one"; with neither, it is
          // empty.
          const text = placeholder ? (part.props.placeholder ?? state.placeholder ?? '') : label;
          if (element.textContent !== text) element.textContent = text;
        };
        write();
        return part.store.subscribe(write);
      },
    }),

    content: slot({
      // There must be one listbox only. When a separate `list` part is bound, it sets `listed` and
      // carries the role, and the content gives it up.
      role: ({ listed }) => (listed ? undefined : 'listbox'),
      roles: ['listbox'],
      // While the focus is in the search field, Home, End, spaces and letters edit its text, so
      // they are not listed. This has to stay in line with what `onSearchKey` handles.
      keys: ({ searchable, focusInList }) =>
        searchable && !focusInList ? [...listStepKeys, 'Enter', 'Tab'] : LIST_KEYS,
      props: { ...listContentProps, alignItemWithTrigger: 'boolean' },
      selects: contentSelects,
      state: listPopupContentState,
      present: isContentPresent,
      attrs: (state, part) => contentAttrs(state, part.id, listName(state, part)),
      on: { keydown: (event, { api }) => api.internal.onContentKeyDown(event) },
      bind: (element, part) =>
        bindListContent(element, part, {
          aligned: () =>
            part.props.alignItemWithTrigger ? part.api.internal.alignedAnchor(element) : undefined,
        }),
    }),

    viewport: popupViewport(slot),

    list: slot({
      role: 'listbox',
      keys: { none: 'The content around it handles them.' },
      selects: contentSelects,
      state: listPopupContentState,
      attrs: (state, part) => ({
        id: `${part.id}-list`,
        ...listAttrs(state, listName(state, part)),
      }),
      bind: (_element, { store }) => flagWhileBound(store, 'listed'),
    }),

    /** Searches in the list. */
    input: slot({
      role: 'combobox',
      focus: 'native',
      keys: { none: 'The content around it handles them as they bubble from the field.' },
      selects: { listing: [] },
      state: (state) => ({ open: state.open, disabled: isDisabled(state) }),
      attrs: (state, { id }) => ({
        id: `${id}-input`,
        type: 'text',
        value: state.query,
        autocomplete: 'off',
        autocapitalize: 'none',
        spellcheck: 'false',
        'aria-autocomplete': 'list',
        'aria-expanded': String(state.open),
        'aria-controls': listId(state, id),
        disabled: isDisabled(state) ? '' : undefined,
      }),
      // Needs no condition, unlike the trigger's: while this field exists, it is the one that
      // points to the highlighted option.
      live: (state, { api }) => ({
        'aria-activedescendant': api.internal.activeDescendant(state),
      }),
      on: {
        input: (event, { el, api }) => api.internal.typed((el as HTMLInputElement).value, event),
      },
      bind(field: HTMLInputElement, { store, api }) {
        // From here on the trigger stops handling the keys of the open list and no longer names
        // the active descendant.
        store.set({ searchable: true });
        const write = () => {
          // Brings the field in line when the query changes from elsewhere. Text just typed is
          // equal already and is not assigned again, which could disturb the caret.
          const { query } = store.get();
          if (query !== field.value) field.value = query;
        };
        write();
        return joinReleases([
          store.subscribe(write),
          () =>
            queueMicrotask(() => {
              // Decided a microtask later, because a field may be replaced by another in the same
              // update. If one is found by then, the flag stays true; otherwise the select goes
              // back to being without a search.
              if (!api.internal.searchElement()) store.set({ searchable: false });
            }),
        ]);
      },
    }),

    item: slot({
      role: 'option',
      focus: 'active-descendant',
      props: listItemProps,
      selects: { ...optionSelects, ...own },
      state: ({ highlighted }, { key, props, api }) => ({
        highlighted: highlighted === key,
        selected: api.internal.isSelected(key, props.value),
        disabled: !!props.disabled,
      }),
      // An option that doesn't match the query stays in the document and is only hidden. A
      // disabled one is marked with `aria-disabled`, not with the native attribute.
      attrs(_state, { id, key, props, api }) {
        const { listbox, isSelected } = api.internal;
        const selected = isSelected(key, props.value);
        return {
          id: optionId(id, key),
          tabindex: '-1',
          'aria-selected': String(selected),
          'aria-disabled': props.disabled ? 'true' : undefined,
          ...positionAttrs(props.index, listbox),
          hidden: listbox.matches(key, props) ? undefined : '',
          'data-selected': selected ? '' : undefined,
          'data-disabled': props.disabled ? '' : undefined,
        };
      },
      direct: ['hidden'],
      live: ({ highlighted }, { key }) => ({
        'data-highlighted': highlighted === key ? '' : undefined,
      }),
      on: {
        pointermove: (event, { key, api }) => api.internal.hover(key, event),
        // While searching, pressing an option must not take the focus out of the field, or typing
        // would break off.
        pointerdown(event, part) {
          if (part.api.internal.isSearching()) pressKeepsFocus.pointerdown(event, part);
        },
        // Browsers move the focus on mousedown, so holding back pointerdown alone would not keep
        // it in the field.
        mousedown(event, part) {
          if (part.api.internal.isSearching()) pressKeepsFocus.mousedown(event, part);
        },
      },
      // The same `choose` as for Enter in the list, so pointer and keys follow one path.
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
      // Without `keepMounted` the button exists only while there is something to clear and the
      // select may change.
      present: (state, part) => !!part.props.keepMounted || (isChosen(part) && !isLocked(state)),
      // The two marks follow different tests: the native attribute appears only for a disabled
      // select, while `data-disabled` covers whatever `isLocked` does. A button kept mounted can
      // therefore look disabled and still take the focus.
      attrs: (state) => ({
        type: 'button',
        disabled: isDisabled(state) ? '' : undefined,
        'data-disabled': isLocked(state) ? '' : undefined,
      }),
      // The focus moves first, since clearing the value can remove this very button, and the focus
      // would be lost with it.
      press({ api }, event) {
        api.internal.focusTrigger({ preventScroll: true });
        api.clear({ reason: 'clear-press', event });
      },
    }),

    arrow: popupArrow(slot),
    'form-input': hiddenInputPart(slot, 'form-input'),
    'value-input': valueInputPart(slot),
  };
}
