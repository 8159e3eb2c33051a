/*
 * Shows and hides a panel by a trigger, as a framework-neutral primitive and the React components
 * made from it. A press on the trigger goes through `toggle` and `setOpen` to `change`, and the
 * store then tells its subscribers that `open` has flipped. One of them notes the reason, from
 * which `opening` tells the panel how to appear; `deriveChange` marks a closing panel as
 * `exiting`, which keeps it present. When the motion is over, `bindPanel` reports back through
 * `settled` and `exited`. The reason has to be noted before the panel hears of the change, so that
 * subscription comes first.
 */
import { createParts } from '#weftkit/bindings/create-parts.tsx';
import {
  createPendingReason,
  focusTrigger,
  prepareTrigger,
  triggerKeydown,
} from '#weftkit/core/foundation/disclosure/disclosure.ts';
import { isDisabled, watchFormDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { openAttrs } from '#weftkit/core/foundation/kernel/attributes.ts';
import { createChange } from '#weftkit/core/foundation/kernel/change.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { deriveChange } from '#weftkit/core/foundation/kernel/derive-change.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { onProps } from '#weftkit/core/foundation/kernel/parts.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import { bindPanel, hiddenAttrs } from '#weftkit/core/foundation/motion/panel.ts';
import { flagWhileBound, settleFlag } from '#weftkit/core/foundation/platform/bound-keys.ts';

type CollapsibleState = {
  open: boolean;
  disabled: boolean;
  /** Disabled by a fieldset around it. */
  formDisabled: boolean;
  /** Whether the panel still plays its exit. */
  exiting: boolean;
  /** Whether there is a panel; null until the first parts are bound. */
  panel: boolean | null;
};

type Options = {
  readonly open?: boolean | undefined;
  readonly onOpenChangeComplete?: ((open: boolean) => void) | undefined;
};

/**
 * What the parts show of the state: both ways of being disabled become one flag, while `exiting`
 * and `panel` stay internal.
 */
const collapsibleState = (state: CollapsibleState) => ({
  open: state.open,
  disabled: isDisabled(state),
});

const dataAttrs = (state: CollapsibleState) => ({
  ...openAttrs(state.open),
  'data-disabled': isDisabled(state) ? '' : undefined,
});

export const collapsible = definePrimitive({
  name: 'collapsible',
  options: {
    open: 'boolean',
    defaultOpen: 'boolean',
    onOpenChange: 'callback',
    onOpenChangeComplete: typed<(open: boolean) => void>('callback'),
    disabled: 'boolean',
    controller: 'value',
  },
  // `defaultOpen` counts for this initial state alone; `sync` below doesn't read it.
  state: ({ defaultOpen = false }): CollapsibleState => ({
    open: defaultOpen,
    disabled: false,
    formDisabled: false,
    exiting: false,
    panel: null,
  }),
  // Without an `open` option the key is left out altogether. Passing it on as undefined would
  // overwrite the state the collapsible keeps by itself.
  sync: ({ open, disabled = false }) => (open === undefined ? { disabled } : { open, disabled }),
  api: createCollapsibleApi,
  agent: { actions: ['setOpen'] },
  slots: (slot) => ({
    root: slot({
      state: collapsibleState,
      attrs: dataAttrs,
      bind: (element, { store }) => watchFormDisabled(element, store),
    }),
    trigger: slot({
      focus: 'tab-stop',
      keys: ['Enter', ' '],
      state: collapsibleState,
      // `aria-controls` goes by `panel` once that is a boolean, and by `open` while it is null. A
      // closed first render gives null, then false, so no id; a closed panel that is kept mounted
      // gives true, so its id stays.
      attrs: (state, { id }) => ({
        ...dataAttrs(state),
        id: `${id}-trigger`,
        type: 'button',
        'aria-expanded': String(state.open),
        // The first render can only expect a panel.
        'aria-controls': (state.panel ?? state.open) ? `${id}-panel` : undefined,
        'aria-disabled': isDisabled(state) ? 'true' : undefined,
      }),
      direct: ['aria-controls'],
      on: { keydown: (event, { el }) => triggerKeydown(event, el) },
      // `aria-disabled` doesn't keep clicks away as the native attribute does, so a disabled
      // trigger has to turn them down here, before the focus or the state changes.
      press({ el, api, store }, event) {
        if (isDisabled(store.get())) {
          event.preventDefault();
          return;
        }
        // Not every browser focuses a button that is clicked. It comes before the toggle, so the
        // focus is seen to before the panel starts to close.
        focusTrigger(el);
        api.toggle({ reason: 'trigger-press', event });
      },
      bind(element, { store }) {
        // The trigger settles the flag as well, since a closed collapsible may have no panel
        // element that could do it.
        settleFlag(store, 'panel');
        prepareTrigger(element);
      },
    }),
    panel: slot({
      props: { keepMounted: 'boolean', hiddenUntilFound: 'boolean' },
      state: collapsibleState,
      // An exiting panel stays until its motion is over. One that is `hiddenUntilFound` stays even
      // when closed, because the browser can't find text that isn't in the document.
      present: ({ open, exiting }, { props }) =>
        open || exiting || !!props.keepMounted || !!props.hiddenUntilFound,
      // Exiting counts as shown here: a hidden attribute at this point would cut the closing
      // animation off.
      attrs: (state, { id, props }) => ({
        ...dataAttrs(state),
        ...hiddenAttrs(state.open || state.exiting, !!props.hiddenUntilFound),
        id: `${id}-panel`,
      }),
      bind(element, part) {
        const { store, api } = part;
        const { opening, triggerElement, registerPanel, settled, exited } = api.internal;
        const releases = [
          bindPanel(element, {
            isOpen: api.isOpen,
            // State and props are handed over as functions because they can change while the
            // element stays bound.
            isExiting: () => store.get().exiting,
            isFindable: () => !!part.props.hiddenUntilFound,
            opening,
            // The sizes become custom properties, so the stylesheet decides whether and how to
            // animate them.
            size(height, width) {
              element.style.setProperty('--collapsible-panel-height', height);
              element.style.setProperty('--collapsible-panel-width', width);
            },
            // This reason is what makes `opening` answer 'instant', so that the text found is in
            // view at once.
            reveal: (event) => api.open({ reason: 'find-in-page', event }),
            trigger: triggerElement,
            // `hiddenUntilFound` is a prop and not in the store, so the panel has to listen to
            // both.
            subscribe(listener) {
              const leaves = [store.subscribe(listener), onProps(part, listener)];
              return joinReleases(leaves);
            },
            settled,
            exited,
          }),
          registerPanel(),
        ];
        return joinReleases(releases);
      },
    }),
  }),
});

function createCollapsibleApi(context: PrimitiveContext<Options, CollapsibleState>) {
  const { id, store, options, element } = context;
  const change = createChange(context);
  // Carries the reason from `setOpen` to the subscriber below, which can only see that `open` has
  // flipped.
  const pending = createPendingReason('imperative');
  /** What opened the panel, until it has come to rest. */
  let openedBy: string | undefined;

  // Before anything else hears of the change: the panel asks how to open.
  let { open } = store.get();
  // The store also reports changes to other fields, which the local copy filters out. Since `open`
  // is a boolean, a difference means it has flipped: after a press on a closed collapsible the
  // copy turns true and `openedBy` becomes 'trigger-press'; closing clears it.
  store.subscribe(() => {
    if (store.get().open === open) return;
    open = !open;
    const reason = pending.take();
    openedBy = open ? reason : undefined;
  });
  // Only a bound panel can exit. Without one nobody would call `exited`, and the flag would stay
  // set.
  deriveChange(context, 'open', ['exiting'], (state) => ({
    exiting: !state.open && state.panel === true,
  }));

  // Returns false when there is nothing to change or the change is refused. The reason is stored
  // before `change`, whose subscribers may need it at once. After a refusal it is taken back, or
  // the next change would inherit it; after acceptance it waits, because an owner that controls
  // `open` may answer later.
  const setOpen = (
    wanted: boolean,
    { reason = 'imperative', event }: Partial<GivenDetails> = {},
  ) => {
    if (store.get().open === wanted) return false;
    pending.set(reason);
    const accepted = change('open', wanted, { reason, event });
    if (!accepted) pending.take();
    return accepted;
  };
  const triggerElement = () => element('trigger');

  return {
    id,
    options,
    isOpen: () => store.get().open,
    setOpen,
    open: (details?: Partial<GivenDetails>) => setOpen(true, details),
    close: (details?: Partial<GivenDetails>) => setOpen(false, details),
    toggle: (details?: Partial<GivenDetails>) => setOpen(!store.get().open, details),
    focus: () => triggerElement()?.focus(),
    internal: {
      triggerElement,
      // No reason means that the panel was there from the start. Otherwise 'find-in-page' gives
      // 'instant', and a reason such as 'trigger-press' gives 'animate'.
      opening() {
        if (!openedBy) return 'mount';
        return openedBy === 'find-in-page' ? 'instant' : 'animate';
      },
      // A panel that is unmounted in the middle of its exit never reports the end, so its release
      // clears `exiting` too.
      registerPanel() {
        const release = flagWhileBound(store, 'panel');
        return () => {
          release();
          store.set({ exiting: false });
        };
      },
      exited: () => store.set({ exiting: false }),
      // The reason is cleared before the callback runs. If the callback opens the panel again, the
      // new reason isn't wiped afterwards.
      settled(settledOpen: boolean) {
        openedBy = undefined;
        options().onOpenChangeComplete?.(settledOpen);
      },
    },
  } as const;
}

export const {
  Root: Collapsible,
  Trigger: CollapsibleTrigger,
  Panel: CollapsiblePanel,
} = createParts(collapsible, { root: 'div', trigger: 'button', panel: 'div' });
