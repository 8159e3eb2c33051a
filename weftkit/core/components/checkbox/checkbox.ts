/*
 * Defines the checkbox primitive, which either holds its own checked state or mirrors the group
 * handed over in its options. Without a group, the options flow through the toggle helpers into
 * the store. With one, the group's values are laid over the options, and a change is first asked
 * of the owner and then read back from it. The subscription to the owner starts when the root
 * element is bound and calls joinGroup; until then `follow` does nothing.
 */
import {
  askGroup,
  type CheckboxGroup,
  checkedIn,
  fromGroup,
} from '#weftkit/core/components/checkbox/checkbox-group.ts';
import { bindMark, watchFirstChange } from '#weftkit/core/foundation/forms/checkable.ts';
import { controlSlotState } from '#weftkit/core/foundation/forms/control-state.ts';
import { isDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import {
  checkedAttribute,
  type Indeterminate,
  syncToggle,
  type ToggleOptions,
  type ToggleState,
  toggleControl,
  toggleDataAttrs,
  toggleOptions,
  toggleSlots,
  toggleState,
} from '#weftkit/core/foundation/forms/toggle-control.ts';
import { checkedAttrs } from '#weftkit/core/foundation/kernel/attributes.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { deriveChange } from '#weftkit/core/foundation/kernel/derive-change.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';

type CheckboxState = ToggleState & {
  /** Whether the mark still plays its exit. */
  exiting: boolean;
  /** The ids of the checkboxes that a parent stands for. */
  controls: string | undefined;
};

type CheckboxOptions = ToggleOptions<Indeterminate> & {
  readonly parent?: boolean | undefined;
  readonly group?: (() => CheckboxGroup | undefined) | undefined;
};

const checkboxState = (state: CheckboxState) => ({
  checked: state.checked === true,
  indeterminate: state.checked === 'indeterminate',
  ...controlSlotState(state),
});

/** What follows the options; a group has the last word on most of it. */
function checkboxSync(options: CheckboxOptions): Partial<CheckboxState> {
  const group = options.group?.();
  if (!group) return syncToggle<Indeterminate>(options);
  // `initial` is left out, so a later sync of a grouped checkbox brings no new one. The group's
  // values are spread last and so win over what the options gave.
  const { initial: _initial, ...synced } = syncToggle<Indeterminate>(options);
  return { ...synced, ...fromGroup(group, options) };
}

export const checkbox = definePrimitive({
  name: 'checkbox',
  options: {
    checked: checkedAttribute,
    defaultChecked: checkedAttribute,
    ...toggleOptions,
    parent: 'boolean',
    group: typed<() => CheckboxGroup | undefined>('value'),
  },
  state: (options: CheckboxOptions): CheckboxState => {
    const group = options.group?.();
    // Merged before toggleState runs, so the first state already shows the owner's checked value,
    // before joinGroup has subscribed.
    const grouped = group ? { ...options, ...fromGroup(group, options) } : options;
    return { ...toggleState<Indeterminate>(grouped), exiting: false, controls: undefined };
  },
  sync: checkboxSync,
  live: ['controls'],
  api: createCheckboxApi,
  controlled: ['checked'],
  agent: { actions: ['setChecked'] },
  slots(slot) {
    const { root, input } = toggleSlots(slot, 'checkbox', checkboxState);
    return {
      root: slot({
        ...root,
        live: ({ controls }) => ({ 'aria-controls': controls }),
        bind: (element, { api }) => api.internal.joinGroup(element),
      }),
      input,
      indicator: slot({
        props: { keepMounted: 'boolean' },
        state: checkboxState,
        // Only false counts as unchecked, so 'indeterminate' keeps the mark too. After an uncheck,
        // `exiting` holds it in the page until finishExit clears the flag.
        present: ({ checked, exiting }, { props }) =>
          props.keepMounted || checked !== false || exiting,
        attrs: toggleDataAttrs,
        bind: (element, part) =>
          bindMark(element, {
            shown: () => part.store.get().checked !== false,
            hasChanged: part.api.isChanged,
            leaves: () => part.props.keepMounted || part.store.get().exiting,
            attrs: () => checkedAttrs(part.store.get().checked),
            left: part.api.internal.finishExit,
            subscribe: part.store.subscribe,
          }),
      }),
    };
  },
});

function createCheckboxApi(context: PrimitiveContext<CheckboxOptions, CheckboxState>) {
  const { store, options, element } = context;
  const group = () => options().group?.();
  /** Reads the group; held back while the group decides, so that the checkbox can tell of its change. */
  let follow = () => {};
  // True while the owner is being asked. It may notify its subscribers in the middle of that, and
  // `follow` would then store the new value before `change` gets to report it.
  let asking = false;

  // An exit starts only where an indicator exists, since it's the indicator's binding that calls
  // finishExit. Without one, `exiting` would stay true.
  deriveChange(context, 'checked', ['exiting'], ({ checked }) => ({
    exiting: checked === false && element('indicator') !== undefined,
  }));

  const toggle = toggleControl<Indeterminate>(context, (change) => (wanted, details) => {
    const owner = group();
    if (!owner) return change(wanted, details);
    asking = true;
    try {
      const accepted = askGroup(owner, options(), wanted, details);
      // Stores what the owner now says, not `wanted`. A parent asked for true while all enabled
      // children are checked sends setAll(false), so `wanted` could contradict the group.
      if (accepted) change(checkedIn(owner, options()), details);
      return accepted;
    } finally {
      // Runs after a refusal or a throw as well. The flag has to fall before `follow`, which
      // returns early while it's up; the call then catches up on notices that were skipped.
      asking = false;
      follow();
    }
  });

  return {
    ...toggle,
    form: () => toggle.form() ?? group()?.formOwner(),
    /** Whether it was ever changed. */
    isChanged: watchFirstChange(store, 'checked'),
    internal: {
      ...toggle.internal,
      // In a group the value belongs to the owner, so a form reset leaves it alone here.
      reset() {
        if (!group()) toggle.internal.reset();
      },
      finishExit: () => store.set({ exiting: false }),

      joinGroup(root: HTMLElement) {
        const owner = group();
        if (!owner) return undefined;
        follow = () => {
          if (asking) return;
          const member = options();
          // A child, or a parent whose list of ids is empty, gets undefined rather than an empty
          // string.
          const controls = (member.parent && owner.childIds()) || undefined;
          store.set({ ...fromGroup(owner, member), controls });
        };
        // Subscribes before the first read, so no change falls between the two. That read also
        // stores the group's disabled state before registerChild takes its starting `off`.
        const leaves = [owner.subscribe(() => follow())];
        follow();
        if (!options().parent) leaves.push(registerChild(owner, root, store));
        return joinReleases(leaves);
      },
    },
  };
}

/** Keeps the group informed of a child: its value, and whether it can be checked. */
function registerChild(
  owner: CheckboxGroup,
  root: HTMLElement,
  store: PrimitiveStore<CheckboxState>,
) {
  const isOff = () => isDisabled(store.get());
  let { value } = store.get();
  let off = isOff();
  let unregister = owner.register(value, root, isOff);
  const leave = store.subscribe(() => {
    const wasOff = off;
    off = isOff();
    // A changed value needs a new registration, with the old one removed first. As that hands over
    // `isOff` again, refreshChildren is called only when the value stayed and the disabled state
    // flipped.
    if (store.get().value !== value) {
      value = store.get().value;
      unregister();
      unregister = owner.register(value, root, isOff);
    } else if (off !== wasOff) {
      owner.internal.refreshChildren();
    }
  });
  return () => {
    // The subscription ends first, so no store change can register the child anew once it's
    // removed.
    leave();
    unregister();
  };
}
