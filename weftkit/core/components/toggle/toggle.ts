/** A button that stays pressed: alone, in a group that holds its value, or in a toolbar. */
import {
  type ButtonElement,
  buttonElement,
  buttonElementAttrs,
  buttonKeydown,
  buttonKeyup,
} from '#weftkit/core/components/button/button-element.ts';
import type { ToggleGroupApi } from '#weftkit/core/components/toggle/toggle-group.ts';
import type { Orientation } from '#weftkit/core/foundation/focus/collection.ts';
import type { RovingScope } from '#weftkit/core/foundation/focus/roving-scope.ts';
import { isDisabled, watchFormDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { createChange } from '#weftkit/core/foundation/kernel/change.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import {
  type ChangeDetails,
  createDetails,
  type GivenDetails,
} from '#weftkit/core/foundation/kernel/details.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { inputSource } from '#weftkit/core/foundation/kernel/modality.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import { itemIconPart, toggleIcon } from '#weftkit/core/foundation/lists/parts/item-icons.ts';

/**
 * Alone, a toggle owns all of this. With a group or toolbar around it, `fromAround` overrides
 * several fields, and in a group `pressed` is only a copy of what the group holds.
 */
type ToggleState = {
  pressed: boolean;
  disabled: boolean;
  /** Disabled by a fieldset around it. */
  formDisabled: boolean;
  /**
   * The option counts only for a toggle that stands alone; any group or toolbar sets this to true,
   * so that its disabled toggles can still be reached.
   */
  focusableWhenDisabled: boolean;
  /**
   * Stays "unknown" until `bind` has seen the real element.
   */
  element: ButtonElement;
  /** Whether it shares its tab stop with others. */
  roving: boolean;
  /** Disabled by what it stands in. */
  groupDisabled: boolean;
  /** Whether Tab reaches it, among those that it shares the stop with. */
  tabStop: boolean;
  orientation: Orientation | undefined;
};

type ToggleOptions = {
  readonly id?: string;
  readonly pressed?: boolean | undefined;
  readonly defaultPressed?: boolean | undefined;
  readonly onPressedChange?: ((pressed: boolean, details: ChangeDetails) => void) | undefined;
  readonly value?: string | undefined;
  readonly disabled?: boolean | undefined;
  readonly focusableWhenDisabled?: boolean | undefined;
  /**
   * When both are given, the group comes before `toolbar`, and it finds the toolbar's scope
   * through its own options.
   */
  readonly group?: (() => ToggleGroupApi) | undefined;
  readonly toolbar?: (() => RovingScope) | undefined;
};

/**
 * This key stands in the group's list, while the tab stop goes by `id`. A toggle with value "bold"
 * and id "t1" is "bold" to the group and "t1" to the scope.
 */
const keyOf = ({ value, id = '' }: ToggleOptions) => value ?? id;

/** Whose tab stop the toggle shares. */
const scopeOf = ({ group, toolbar }: ToggleOptions) => group?.().internal.scope() ?? toolbar?.();

/** What the toggle takes from around it. */
function fromAround(options: ToggleOptions): Partial<ToggleState> | undefined {
  const { group, toolbar } = options;
  const owner = group?.();
  // A group's internals and a toolbar's scope both answer `disabled()` and `orientation()`, so
  // either can serve below. Alone, the result is undefined, and spreading it adds nothing.
  const around = owner?.internal ?? toolbar?.();
  return (
    around && {
      roving: true,
      focusableWhenDisabled: true,
      groupDisabled: around.disabled(),
      orientation: around.orientation(),
      ...(owner && { pressed: owner.isPressed(keyOf(options)) }),
    }
  );
}

const isOff = (state: ToggleState) => isDisabled(state) || state.groupDisabled;

/**
 * Runs before there is an element to bind, so the tab stop is settled by a claim and not by
 * registering. `follow` corrects it once the toggle has joined.
 */
function toggleState(options: ToggleOptions): ToggleState {
  const { pressed, defaultPressed = false, disabled = false, id = '' } = options;
  const state: ToggleState = {
    pressed: pressed ?? defaultPressed,
    disabled,
    formDisabled: false,
    focusableWhenDisabled: false,
    element: 'unknown',
    roving: false,
    groupDisabled: false,
    tabStop: false,
    orientation: undefined,
    ...fromAround(options),
  };
  // `preferred` reads the finished state, in which the group's answer has already replaced the
  // toggle's own `pressed`. Building the claim from the options would miss that.
  const claim = {
    key: id,
    props: { disabled: () => disabled, preferred: () => state.pressed },
  };
  // Without a scope there is nothing to claim, and `tabStop` stays false; the attributes ignore it
  // then.
  return { ...state, tabStop: scopeOf(options)?.claim(claim) ?? false };
}

/**
 * `pressed` is passed on only when given and not owned by a group, so an uncontrolled toggle keeps
 * its state. `fromAround` comes last because its `focusableWhenDisabled` must win over the option.
 */
function syncToggle(options: ToggleOptions): Partial<ToggleState> {
  const { group, pressed, disabled = false, focusableWhenDisabled = false } = options;
  return {
    disabled,
    focusableWhenDisabled,
    ...(pressed !== undefined && !group && { pressed }),
    ...fromAround(options),
  };
}

function toggleApi(context: PrimitiveContext<ToggleOptions, ToggleState>) {
  const { id, store, options, element } = context;
  const change = createChange(context);
  const sourceOf = inputSource();

  // Alone, the toggle changes its own state. In a group it only asks, and its copy of `pressed` is
  // refreshed later by `follow`. The answer is false when it is off, refused or canceled.
  function setPressed(
    pressed: boolean,
    { reason = 'imperative', event }: Partial<GivenDetails> = {},
  ): boolean {
    if (isOff(store.get())) return false;
    const group = options().group?.();
    if (!group) return change('pressed', pressed, { reason, event });

    const key = keyOf(options());
    // Asked before the callback, so that `onPressedChange` never hears of a change that the group
    // would turn down.
    if (!group.internal.allows(key, pressed)) return false;
    const details = createDetails({ reason, event }, sourceOf(reason, event));
    options().onPressedChange?.(pressed, details);
    // The toggle's own listener can stop the change before the group's value is touched.
    if (details.canceled) return false;
    // `press` asks `allows` once more, which matters if the callback has changed the group
    // meanwhile. The group hears "item-press" where the toggle heard "press"; other reasons pass
    // unchanged.
    return group.internal.press(key, pressed, {
      reason: reason === 'press' ? 'item-press' : reason,
      event,
    });
  }

  return {
    isPressed: () => store.get().pressed,
    setPressed,
    toggle: (details?: Partial<GivenDetails>) => setPressed(!store.get().pressed, details),
    focus: () => element('root')?.focus(),
    internal: {
      /** Takes the toggle into the tab stop around it. Gives the way out. */
      join(root: HTMLElement) {
        // Alone there is nothing to join, and so no release.
        const scope = scopeOf(options());
        if (!scope) return undefined;
        const group = options().group?.();
        const disabled = () => isOff(store.get());
        // Copies what lies around into the state. While the scope has no stop yet, the toggle
        // keeps the `tabStop` it claimed at the start; with stop "t2", only the toggle whose id is
        // "t2" gets true.
        const follow = () => {
          const stop = scope.stop();
          store.set({
            ...fromAround(options()),
            tabStop: stop === null ? store.get().tabStop : stop === id,
          });
        };
        // Remembered so that the scope checks its stop only when the toggle goes on or off, not at
        // each change of its store.
        let wasOff = disabled();
        // A group's toggle registers with the group, which also binds it to the scope; one
        // directly in a toolbar binds itself. In a toolbar the followed scope isn't the group's,
        // so pressed values need a subscription to the group as well.
        const releases = [
          group
            ? group.internal.register(keyOf(options()), id, root, disabled)
            : scope.bind(root, { key: id, props: { disabled } }),
          scope.follow(id, follow),
          group?.internal.inToolbar() ? group.internal.subscribe(follow) : undefined,
          store.subscribe(() => {
            if (disabled() !== wasOff) scope.queueCheck();
            wasOff = disabled();
          }),
        ];
        // Catches up with whatever changed between the first state and these subscriptions.
        follow();
        return joinReleases(releases);
      },
      // The button's keys are handled first, then the scope's. A toggle that stands alone has only
      // the former.
      keydown(event: KeyboardEvent, root: HTMLElement) {
        buttonKeydown(event, root);
        scopeOf(options())?.keydown(event, root);
      },
    },
  };
}

export const toggle = definePrimitive({
  name: 'toggle',
  options: {
    pressed: 'boolean',
    defaultPressed: 'boolean',
    onPressedChange: 'callback',
    value: 'string',
    disabled: 'boolean',
    focusableWhenDisabled: 'boolean',
    controller: 'value',
    group: typed<() => ToggleGroupApi>('value'),
    toolbar: typed<() => RovingScope>('value'),
  },
  state: toggleState,
  sync: syncToggle,
  api: toggleApi,
  controlled: ['pressed'],
  agent: { actions: ['setPressed'] },
  slots: (slot) => ({
    root: slot({
      // Only an element that isn't a native kind of button needs the role spelled out.
      role: ({ element }) => (element === 'other' ? 'button' : undefined),
      roles: ['button'],
      focus: 'tab-stop',
      keys: ['Enter', ' '],
      state: (state) => ({ pressed: state.pressed, disabled: isOff(state) }),
      // Among shared stops, one toggle gets tabindex 0 and the rest -1. Alone, none is passed, and
      // the button helper decides from the other values.
      attrs: (state) => ({
        ...buttonElementAttrs(state.element, {
          type: 'button',
          disabled: isOff(state),
          focusable: state.focusableWhenDisabled,
          tabindex: state.roving ? (state.tabStop ? '0' : '-1') : undefined,
        }),
        'aria-pressed': String(state.pressed),
        'data-pressed': state.pressed ? '' : undefined,
        'data-disabled': isOff(state) ? '' : undefined,
        'data-orientation': state.orientation,
      }),
      on: {
        keydown: (event, { el, api }) => api.internal.keydown(event, el),
        keyup: (event, { el }) => buttonKeyup(event, el),
      },
      // A toggle that is off may still be focusable and receive clicks, so the press is stopped
      // here, along with the element's default action.
      press({ el, api, store }, event) {
        if (isOff(store.get())) {
          event.preventDefault();
          return;
        }
        // Some browsers don't focus a button on click. Taking the focus here lets arrow keys go on
        // from the pressed toggle, and `preventScroll` keeps the page still.
        if (store.get().roving && !el.matches(':focus')) el.focus({ preventScroll: true });
        api.toggle({ reason: 'press', event });
      },
      bind(element, { store, api }) {
        // The kind of element is stored first, as role and attributes depend on it.
        store.set({ element: buttonElement(element) });
        return joinReleases([watchFormDisabled(element, store), api.internal.join(element)]);
      },
    }),
    icon: itemIconPart(slot, toggleIcon),
  }),
});
