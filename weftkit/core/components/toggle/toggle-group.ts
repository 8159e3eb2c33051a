/**
 * Toggles whose pressed values one owner holds as a list.
 *
 * In a toolbar the toggles are stops of the toolbar, and the group only holds what they are.
 */
import { accessibleNameWithout } from '#weftkit/core/foundation/focus/accessible-name.ts';
import {
  inOrder,
  type Orientation,
  orientationOf,
} from '#weftkit/core/foundation/focus/collection.ts';
import { createRovingFocus } from '#weftkit/core/foundation/focus/roving-focus.ts';
import {
  createScope,
  type MemberProps,
  memberDisabled,
  memberFocusable,
  type RovingScope,
} from '#weftkit/core/foundation/focus/roving-scope.ts';
import { isDisabled, watchFormDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { createChange } from '#weftkit/core/foundation/kernel/change.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { sameValue } from '#weftkit/core/foundation/kernel/equality.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { createOrder } from '#weftkit/core/foundation/kernel/order.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';

/**
 * `value` and `stop` hold different keys: `value` lists what the toggles register as their `key`,
 * while `stop` holds the `stopKey` they bind with.
 */
type ToggleGroupState = {
  /** The keys of the pressed toggles. */
  value: readonly string[];
  /**
   * When false, a press or `setValue` leaves at most one key. A list that comes in through the
   * options is taken as it is.
   */
  multiple: boolean;
  /** Whether the only pressed toggle can be released. */
  deselectable: boolean;
  /**
   * Comes from the options. The two flags below have sources of their own, so one can clear while
   * another still holds.
   */
  disabled: boolean;
  /** Disabled by a fieldset around it. */
  formDisabled: boolean;
  /** Disabled by the toolbar that it stands in. */
  scopeDisabled: boolean;
  orientation: Orientation;
  /** The key of the toggle that Tab reaches. */
  stop: string | null;
};

type Options = {
  readonly loop?: boolean | undefined;
  /**
   * While this gives a scope, the toggles bind to it and the group's own scope is left out.
   */
  readonly toolbar?: (() => RovingScope) | undefined;
};

type Member = {
  /**
   * The toggle's value, or its id where it has none.
   */
  readonly key: string;
  readonly el: HTMLElement;
  /**
   * A function, so that `allows` asks for the toggle's present state and not the one it registered
   * with.
   */
  disabled(): boolean;
};

export type ToggleGroupApi = ReturnType<typeof toggleGroupApi>;

export const isGroupDisabled = (state: ToggleGroupState) =>
  isDisabled(state) || state.scopeDisabled;

/** The list once a toggle is pressed or released. */
export function nextValue(
  { value, multiple }: Pick<ToggleGroupState, 'value' | 'multiple'>,
  key: string,
  pressed: boolean,
  order: readonly string[],
): readonly string[] {
  // A single choice needs neither the old list nor the order. With ["a"] held, pressing "b" gives
  // ["b"], and releasing "a" gives [].
  if (!multiple) return pressed ? [key] : [];
  // Taking the key out first means that pressing one already in the list can't add it twice. From
  // ["a", "b"], releasing "a" leaves ["b"], and pressing "c" passes ["a", "b", "c"] on to be
  // ordered.
  const others = value.filter((other) => other !== key);
  return pressed ? inOrder([...others, key], order) : others;
}

/**
 * The value changes by two routes. `toggle` and `press` ask `allows` first, while `setValue` hands
 * its list straight to `change`. Both give back what `change` answers, and a press that isn't
 * allowed gives false.
 */
function toggleGroupApi(context: PrimitiveContext<Options, ToggleGroupState>) {
  const { store, options } = context;
  const change = createChange(context);
  const members = createOrder<Member>();
  const order = () => members.list().map(({ key }) => key);
  // The options are read at each call, so a toolbar that appears or goes later is noticed.
  const toolbar = () => options().toolbar?.();
  const isPressed = (key: string) => store.get().value.includes(key);

  // Serves the group's own scope and the plain `focus()`. In a toolbar, neither is used.
  const roving = createRovingFocus<ToggleGroupState, MemberProps>(context, {
    key: 'stop',
    orientation: () => store.get().orientation,
    loop: () => options().loop ?? true,
    disabled: memberDisabled,
    focusable: memberFocusable,
    preferred: ({ props }) => props.preferred?.() ?? false,
    // In a disabled group every toggle may claim the stop. Otherwise it must be enabled, and
    // either nothing is pressed or it is pressed itself: with ["b"] held, "b" claims and "a"
    // doesn't.
    claims: (state, { props }) =>
      isGroupDisabled(state) ||
      (!props.disabled() && (!state.value.length || (props.preferred?.() ?? false))),
  });
  const own = createScope(store, roving, {
    keydown(event, element) {
      // Keys pressed together with Shift never move the focus within the group.
      if (!event.shiftKey) roving.keydown(event, element);
    },
    orientation: () => store.get().orientation,
    disabled: () => isGroupDisabled(store.get()),
  });
  const scope = () => toolbar() ?? own;

  // Just what the toolbar's choice of a stop may depend on. A change of `stop` or `orientation`
  // alone asks for no check.
  const look = () => {
    const state = store.get();
    return [state.value, isGroupDisabled(state)];
  };
  let seen = look();
  store.subscribe(() => {
    // `look` builds a new array each time, so the two must be compared by content; `===` would
    // find a change at every notification.
    const before = seen;
    seen = look();
    // The toolbar can't know which of its stops are pressed.
    if (!sameValue(before, seen)) toolbar()?.queueCheck();
  });

  /** Whether a toggle may change so. */
  const allows = (key: string, pressed: boolean) => {
    const state = store.get();
    // A key that no toggle has registered passes this line, as there is nobody to ask.
    if (isGroupDisabled(state) || members.get(key)?.disabled()) return false;
    // Refuses what would change nothing, then guards the release. With a single choice,
    // `deselectable` false and ["a"] held, releasing "a" is refused but pressing "b" goes through.
    // With `multiple`, `deselectable` isn't consulted.
    return isPressed(key) !== pressed && (pressed || state.multiple || state.deselectable);
  };
  const press = (
    key: string,
    pressed: boolean,
    { reason = 'imperative', event }: Partial<GivenDetails> = {},
  ) =>
    allows(key, pressed) &&
    change('value', nextValue(store.get(), key, pressed, order()), { reason, event });

  return {
    getValue: () => store.get().value,
    setValue(
      value: readonly string[],
      { reason = 'imperative', event }: Partial<GivenDetails> = {},
    ) {
      // A single choice keeps the first key given, so ["b", "a"] becomes ["b"].
      const next = store.get().multiple ? inOrder(value, order()) : value.slice(0, 1);
      return change('value', next, { reason, event });
    },
    isPressed,
    toggle: (key: string, details?: Partial<GivenDetails>) => press(key, !isPressed(key), details),
    // Without a key, a group in a toolbar focuses its first toggle, because its own roving focus
    // has no toggles bound there. An unknown key does nothing.
    focus(key?: string) {
      if (key !== undefined) members.get(key)?.el.focus();
      else if (toolbar()) members.list()[0]?.el.focus();
      else roving.focus();
    },
    internal: {
      allows,
      press,
      /** By the names that people know them by. */
      items: () =>
        members.list().map(({ key, el }) => ({
          value: key,
          label: accessibleNameWithout('[data-agent-hidden]', el),
        })),
      // Asks the toolbar directly as well, since `scopeDisabled` is only as fresh as the last
      // `sync`.
      disabled: () => isGroupDisabled(store.get()) || (toolbar()?.disabled() ?? false),
      orientation: () => store.get().orientation,
      subscribe: store.subscribe,
      scope,
      inToolbar: () => toolbar() !== undefined,
      /** `stopKey` tells the toggle from others in the toolbar. */
      register: (key: string, stopKey: string, el: HTMLElement, disabled: () => boolean) =>
        joinReleases([
          members.add({ key, el, disabled }),
          scope().bind(el, {
            key: stopKey,
            props: { disabled, preferred: () => isPressed(key) },
          }),
        ]),
    },
  };
}

export const toggleGroup = definePrimitive({
  name: 'toggle',
  options: {
    value: typed<readonly string[]>('list'),
    defaultValue: typed<readonly string[]>('list'),
    onValueChange: 'callback',
    multiple: 'boolean',
    deselectable: 'boolean',
    disabled: 'boolean',
    orientation: 'string',
    loop: 'boolean',
    controller: 'value',
    toolbar: typed<() => RovingScope>('value'),
  },
  // Only `defaultValue` is read here; a `value` comes in through `sync`.
  state: ({ defaultValue = [] }): ToggleGroupState => ({
    value: defaultValue,
    multiple: false,
    deselectable: true,
    disabled: false,
    formDisabled: false,
    scopeDisabled: false,
    orientation: 'horizontal',
    stop: null,
  }),
  // Leaves `value` out when the option is missing, so that the pressed toggles of an uncontrolled
  // group survive. An empty list is truthy, so it does release them all. `formDisabled` and `stop`
  // are missing because they don't come from the options.
  sync: ({
    value,
    multiple = false,
    deselectable = true,
    disabled = false,
    orientation,
    toolbar,
  }): Partial<ToggleGroupState> => ({
    multiple,
    deselectable,
    disabled,
    orientation: orientationOf(orientation, 'horizontal'),
    scopeDisabled: toolbar?.().disabled() ?? false,
    ...(value && { value }),
  }),
  api: toggleGroupApi,
  agent: {
    actions: ['setValue', 'toggle'],
    items: (api) => api.internal.items(),
    closed: true,
  },
  slots: (slot) => ({
    group: slot({
      role: 'group',
      selects: { stop: [] },
      // Reports one `disabled` for all the sources, the toolbar included.
      state: (state) => ({
        value: state.value,
        multiple: state.multiple,
        disabled: isGroupDisabled(state),
        orientation: state.orientation,
      }),
      attrs: (state) => ({
        'data-orientation': state.orientation,
        'data-disabled': isGroupDisabled(state) ? '' : undefined,
      }),
      bind: (element, { store }) => watchFormDisabled(element, store),
    }),
  }),
});
