/** Buttons, links and text fields that are one stop for Tab, with the arrow keys to move among them. */

import {
  buttonElementAttrs,
  buttonKeydown,
  buttonKeyup,
} from '#weftkit/core/components/button/button-element.ts';
import {
  type ItemProps,
  isDisabled,
  isFocusable,
  type ToolbarState,
  toolbarApi,
} from '#weftkit/core/components/toolbar/toolbar-api.ts';
import { fieldKeeps } from '#weftkit/core/components/toolbar/toolbar-fields.ts';
import { orientationOf } from '#weftkit/core/foundation/focus/collection.ts';
import {
  isDisabled as isToolbarDisabled,
  watchFormDisabled,
} from '#weftkit/core/foundation/forms/disabled.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import type { PartView } from '#weftkit/core/foundation/kernel/slot.ts';
import { flagWhileBound } from '#weftkit/core/foundation/platform/bound-keys.ts';

type ItemView = PartView<ReturnType<typeof toolbarApi>, ItemProps>;

/**
 * An item takes this from the group around it, apart from its own `disabled`, so either one is
 * enough to disable it.
 */
const groupDisabled = { kind: 'boolean', from: 'group.disabled' } as const;
const itemProps = {
  id: 'id',
  disabled: 'boolean',
  focusableWhenDisabled: 'boolean',
  groupDisabled,
} as const;

/** Which of the toolbar's changes concern one item. */
const stop = ({ key }: { readonly key: string }) => [key, null];

/** A separator lies across the toolbar. */
const across = ({ orientation }: ToolbarState) =>
  orientation === 'horizontal' ? 'vertical' : 'horizontal';

const keysOf = { horizontal: ['ArrowLeft', 'ArrowRight'], vertical: ['ArrowUp', 'ArrowDown'] };

/** Until the root is bound, an item's element may be anything; then it's a button unless it said so. */
const elementOf = ({ elements, bound }: ToolbarState, key: string) =>
  elements[key] ?? (bound ? 'button' : 'unknown');

const itemState = (state: ToolbarState, { props }: { readonly props: ItemProps }) => ({
  disabled: !!isDisabled(state, props),
  orientation: state.orientation,
});

/**
 * Shared by buttons, links and inputs, which each turn the result into what their element
 * understands. The item that holds the stop gets tabindex 0 and the others -1, while one that
 * can't be focused gets none.
 */
function itemAttrs(state: ToolbarState, { key, props, api }: ItemView) {
  const disabled = !!isDisabled(state, props);
  const focusable = isFocusable(state, props);
  const tabindex = api.internal.isStop(key, !disabled) ? '0' : '-1';
  return {
    disabled,
    focusable,
    tabindex: focusable ? tabindex : undefined,
    data: { 'data-disabled': disabled ? '' : undefined, 'data-orientation': state.orientation },
  };
}

/**
 * Options flow through `sync` into the state, and the slots derive their attributes from that.
 * Each button, link and input joins the roving focus of `toolbarApi` when it is bound, which moves
 * `stop` and so changes the tabindex of the items concerned.
 */
export const toolbar = definePrimitive({
  name: 'toolbar',
  options: { orientation: 'string', loop: 'boolean', disabled: 'boolean', controller: 'value' },
  state: (): ToolbarState => ({
    orientation: 'horizontal',
    disabled: false,
    formDisabled: false,
    stop: null,
    elements: {},
    bound: false,
  }),
  // `loop` isn't copied, since the api reads it from the options when it needs it. `formDisabled`
  // is left alone here, so that a change of options can't undo what a fieldset has set.
  sync: ({ orientation, disabled = false }): Partial<ToolbarState> => ({
    orientation: orientationOf(orientation, 'horizontal'),
    disabled,
  }),
  api: toolbarApi,
  slots: (slot) => ({
    root: slot({
      role: 'toolbar',
      keys: ({ orientation }) => [...keysOf[orientation], 'Home', 'End'],
      selects: { stop: [], elements: [], bound: [] },
      state: (state) => ({ orientation: state.orientation, disabled: isToolbarDisabled(state) }),
      attrs: (state) => ({
        'aria-orientation': state.orientation,
        'data-orientation': state.orientation,
        'data-disabled': isToolbarDisabled(state) ? '' : undefined,
      }),
      on: { keydown: (event, { api }) => api.internal.keydown(event) },
      bind(element, { store }) {
        // `bound` settles what a button's element is when none was noted: before it counts as
        // unknown, afterwards as a native button.
        return joinReleases([
          flagWhileBound(store, 'bound', { now: true }),
          watchFormDisabled(element, store),
        ]);
      },
    }),

    button: slot({
      role: (state, { key }) => (elementOf(state, key) === 'other' ? 'button' : undefined),
      roles: ['button'],
      focus: 'roving',
      keys: {
        none: "The author's click does the work, and Enter and Space on other elements send one.",
      },
      props: itemProps,
      selects: { stop, elements: ({ key }) => [key] },
      state: itemState,
      attrs(state, part) {
        // The data attributes are the same on whatever element, so only the rest goes through
        // `buttonElementAttrs`, which depends on the kind of element.
        const { data, ...item } = itemAttrs(state, part);
        return {
          ...buttonElementAttrs(elementOf(state, part.key), { type: 'button', ...item }),
          ...data,
        };
      },
      on: {
        // While the button is disabled, the capturing listener from `join` stops Enter and Space
        // before they bubble to here.
        keydown: (event, { el }) => buttonKeydown(event, el),
        keyup: (event, { el }) => buttonKeyup(event, el),
      },
      bind(element, part) {
        // Only buttons note their element, because the role and attributes of links and inputs
        // don't depend on it.
        part.api.internal.setElement(part.key, element);
        return part.api.internal.join(part, element);
      },
    }),

    link: slot({
      focus: 'roving',
      props: { id: 'id', groupDisabled },
      selects: { stop, elements: [], bound: [] },
      state: itemState,
      // A link has neither `disabled` nor `focusableWhenDisabled` of its own. It is disabled by
      // its group, the toolbar or a fieldset, and stays focusable even then, so it always has a
      // tabindex. There is no native disabled state for links, so `aria-disabled` tells of it and
      // the click listener in `join` holds the click back.
      attrs(state, part) {
        const { disabled, tabindex, data } = itemAttrs(state, part);
        return { tabindex, 'aria-disabled': disabled ? 'true' : undefined, ...data };
      },
      bind: (element, part) => part.api.internal.join(part, element),
    }),

    input: slot({
      focus: 'roving',
      props: itemProps,
      selects: { stop, elements: [], bound: [] },
      state: itemState,
      attrs(state, part) {
        const { disabled, focusable, tabindex, data } = itemAttrs(state, part);
        // A disabled input is shown in one of two ways. By default it stays in reach, as read-only
        // with `aria-disabled`; with `focusableWhenDisabled` false it gets the native `disabled`
        // and no tabindex.
        const reachable = disabled && focusable;
        return {
          tabindex,
          disabled: disabled && !focusable ? '' : undefined,
          // It can still be read, and its text copied.
          readonly: reachable ? '' : undefined,
          'aria-disabled': reachable ? 'true' : undefined,
          ...data,
        };
      },
      // Without `fieldKeeps` here, `join` would prevent the arrow keys in a disabled but focusable
      // input, and its caret could no longer move through the text.
      bind: (element, part) => part.api.internal.join(part, element, fieldKeeps),
    }),

    group: slot({
      role: 'group',
      props: { id: 'id', disabled: 'boolean' },
      selects: { stop: [], elements: [], bound: [] },
      state: itemState,
      // This only marks the group's own element. Its items learn of it through `groupDisabled`,
      // and a disabled toolbar marks the group as well.
      attrs: (state, { props }) => ({
        'data-disabled': isDisabled(state, props) ? '' : undefined,
        'data-orientation': state.orientation,
      }),
    }),

    separator: slot({
      role: 'separator',
      selects: { stop: [], elements: [], bound: [] },
      // In a horizontal toolbar the separator is vertical, and the other way round. It never joins
      // the roving focus, so the arrow keys pass over it.
      state: (state) => ({ orientation: across(state) }),
      attrs: (state) => ({
        'aria-orientation': across(state),
        'data-orientation': across(state),
      }),
    }),
  }),
});
