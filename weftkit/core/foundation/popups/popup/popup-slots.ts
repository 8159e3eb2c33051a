/**
 * The parts that popups share: each component extends a slot by what it does differently.
 *
 * A part whose instance may sleep must not read its operations, so such a component gives its own
 * attributes.
 */
import { openAttrs } from '#weftkit/core/foundation/kernel/attributes.ts';
import { type PropsSchema, typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { onProps } from '#weftkit/core/foundation/kernel/parts.ts';
import type { PartView, SlotDefinition, SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';
import type { Anchor } from '#weftkit/core/foundation/platform/anchor.ts';
import { flagWhileBound, settleFlag } from '#weftkit/core/foundation/platform/bound-keys.ts';
import type { Align, Side } from '#weftkit/core/foundation/platform/sides.ts';
import {
  isActiveTrigger,
  popupContentAttrs,
} from '#weftkit/core/foundation/popups/popup/popup-attributes.ts';
import type {
  PopupApi,
  PopupInternals,
  TriggerProps,
} from '#weftkit/core/foundation/popups/popup/popup-core.ts';
import type { PopupState, Target } from '#weftkit/core/foundation/popups/popup/popup-types.ts';

/** A slot with further props, and with other ways where `own` has them. */
export function extendSlot<
  State extends object,
  Api,
  Schema extends PropsSchema,
  Shown extends object,
  const More extends PropsSchema = Record<never, never>,
  OwnShown extends object = Shown,
>(
  shared: SlotDefinition<State, Api, Schema, Shown>,
  own: Omit<SlotDefinition<State, Api, Schema & More, OwnShown>, 'props'> & {
    /**
     * Left out of the definition above because these are added to the shared props, while every
     * other key replaces its shared counterpart.
     */
    readonly props?: More;
  },
): SlotDefinition<State, Api, Schema & More, OwnShown> {
  // An own prop wins over a shared one of the same name.
  const props = { ...shared.props, ...own.props } as Schema & More;
  // What reads fewer props than there are reads them all the same.
  const inherited: object = shared;
  // The merge is shallow: an own `on` drops all the shared handlers, so a component that overrides
  // one event has to repeat the others it still needs.
  return { ...inherited, ...own, props };
}

/** The props of a content that stands at an anchor. */
export const placementProps = {
  side: typed<Side>('string'),
  align: typed<Align>('string'),
  sideOffset: 'number',
  alignOffset: 'number',
  collisionPadding: 'number',
  arrowPadding: 'number',
  anchor: typed<Anchor | string>('string'),
} as const;

/** The props that tell where the focus goes when a content comes and goes. */
export const focusProps = {
  initialFocus: typed<Target>('string'),
  finalFocus: typed<Target>('string'),
} as const;

/**
 * Press, hover and focus are each optional in the core, so the same trigger serves popups that
 * open in different ways.
 */
export const popupTrigger = <State extends PopupState, Api extends PopupApi>(
  slot: SlotMaker<State, Api>,
) =>
  slot({
    props: {
      id: 'id',
      disabled: 'boolean',
      focusableWhenDisabled: 'boolean',
      payload: 'value',
    },
    // Several triggers can share one popup; a trigger shows as open only when `isActiveTrigger`
    // accepts its key too.
    state: (state, { key, props }) => ({
      open: state.open && isActiveTrigger(state, key),
      disabled: !!props.disabled,
    }),
    attrs(state, { id, key, props, api }) {
      const { press, focus, role } = api.internal;
      // Press is preferred to focus and the two aren't merged. With neither, the trigger gets no
      // attributes from here.
      return (press ?? focus)?.triggerAttrs(state, id, key, props, role) ?? {};
    },
    on: {
      pointerenter(event, { key, props, api }) {
        if (!props.disabled) api.internal.hover?.enter(event, key, props.payload);
      },
      // Leaving isn't held back by `disabled`, so a trigger that gets disabled under the pointer
      // still reports that the pointer left.
      pointerleave: (event, { api }) => api.internal.hover?.leave(event),
      focusin(event, { key, props, api }) {
        if (!props.disabled) api.internal.focus?.enter(key, props.payload, event);
      },
      focusout: (event, { api }) => api.internal.focus?.leave(event),
      keydown: (event, { el, key, props, api }) =>
        triggerKeydown(api.internal, event, el, key, props),
    },
    press: ({ key, props, api }, event) => api.internal.press?.press(key, props, event),
    bind: (_element, { store, key }) => bindTrigger(store, key),
  });

export const popupContent = <State extends PopupState, Api extends PopupApi>(
  slot: SlotMaker<State, Api>,
) =>
  slot({
    // Read from the core, as one content slot serves popups of several roles.
    role: (_state, { api }) => api.internal.role,
    roles: ['dialog', 'alertdialog', 'tooltip'],
    props: {
      ...placementProps,
      ...focusProps,
      container: typed<Element | null>('value'),
      keepMounted: 'boolean',
    },
    state: ({ open, modal, presentation, payload }) => ({ open, modal, presentation, payload }),
    // `mounted` outlasts `open` while an exit runs, so the content isn't removed in the middle of
    // it.
    present: ({ mounted }, { props }) => mounted || !!props.keepMounted,
    // Later spreads win: press attributes override the shared ones, and those of `triggerName`
    // override both.
    attrs(state, { id, api }) {
      const { press, triggerName, role } = api.internal;
      return {
        ...popupContentAttrs(state, id),
        ...press?.contentAttrs(state, id, role),
        ...triggerName?.contentAttrs(state, id),
      };
    },
    on: {
      keydown: (event, { api }) => api.internal.popup.keydown(event),
      // Passes only the event, whereas a trigger also passes its key and payload.
      pointerenter: (event, { api }) => api.internal.hover?.enter(event),
      pointerleave: (event, { api }) => api.internal.hover?.leaveContent(event),
    },
    bind(element, part) {
      // `titled` starts as null, which is neither yes nor no; the binding of the content is when
      // that gets settled.
      settleFlag(part.store, 'titled');
      return bindPopupContent(element, part.api.internal, part.key, part);
    },
  });

/** Stands around the content of a bottom sheet. Until that's shown, it takes no place in the page. */
export const popupViewport = <State extends PopupState, Api>(slot: SlotMaker<State, Api>) =>
  slot({
    present: ({ presentation }) => presentation === 'sheet',
    // The browser hides a popover until script shows it, and a manual one isn't closed by Escape
    // or a press outside on its own.
    attrs: () => ({ popover: 'manual' }),
  });

export const popupTitle = <State extends PopupState, Api>(slot: SlotMaker<State, Api>) =>
  slot({
    // With the id `p1` this gives `p1-title`; whatever refers to the title has to build the same
    // string.
    attrs: (_state, { id }) => ({ id: `${id}-title` }),
    bind: (_element, { store }) => flagWhileBound(store, 'titled', { now: true }),
  });

export const popupDescription = <State extends PopupState, Api>(slot: SlotMaker<State, Api>) =>
  slot({
    attrs: (_state, { id }) => ({ id: `${id}-description` }),
    bind: (_element, { store }) => flagWhileBound(store, 'described', { now: true }),
  });

export const popupClose = <State extends PopupState, Api extends PopupApi>(
  slot: SlotMaker<State, Api>,
) =>
  slot({
    // Inside a form, a button without a type would submit it.
    attrs: () => ({ type: 'button' }),
    press({ api }, event) {
      api.internal.control.hide({ reason: 'close-press', event });
    },
  });

/** Points at the anchor, and has the popup placed anew once it's there. */
export const popupArrow = <
  State extends PopupState,
  Api extends { readonly internal: Pick<PopupInternals, 'popup'> },
>(
  slot: SlotMaker<State, Api>,
) =>
  slot({
    state: ({ open }) => ({ open }),
    // The arrow is decoration, so assistive technology skips it.
    attrs: ({ open }) => ({ 'aria-hidden': 'true', ...openAttrs(open) }),
    // The position options look the arrow up, and it may be bound only after the content was
    // placed.
    bind: (_element, { api }) => api.internal.popup.checkPlacement(),
  });

/** The first trigger there is becomes the one that the popup belongs to. */
export function bindTrigger(
  store: PrimitiveStore<Pick<PopupState, 'open' | 'trigger'>>,
  key: string,
) {
  // If `a` and then `b` are bound, `a` is taken and `b` finds the place filled.
  if (store.get().trigger === null) store.set({ trigger: key });
  return () => {
    // Read at unbinding, not at binding. An open popup keeps the key of a trigger that goes away,
    // and a trigger that isn't the current one leaves the store alone.
    const { open, trigger } = store.get();
    if (!open && trigger === key) store.set({ trigger: null });
  };
}

export function triggerKeydown(
  { press, focus, popup }: PopupInternals,
  event: KeyboardEvent,
  element: HTMLElement,
  key: string,
  props: TriggerProps,
) {
  // The order matters: press is asked first, focus only if press didn't handle the key, and the
  // popup only if neither did.
  const handled = press?.keydown(event, element, key, props) || focus?.keydown(event);
  if (!handled) popup.triggerKeydown(event);
}

/** Joins a content to its popup. Placement follows the props of `part`, where it's given. */
export function bindPopupContent(
  element: HTMLElement,
  core: PopupInternals,
  key: string,
  part?: PartView,
) {
  const { control, press, rules } = core;
  const { placement, resetStyles, side } = core.preset;
  // Read afresh on each call, so anchor, position and initial focus follow props that change after
  // the binding.
  const props = () => core.contentProps(key);
  // Read once, unlike the rest: a later change of `inline` has no effect until the content is
  // bound again.
  const { inline } = props();
  resetStyles?.bind(element);

  // A presentation, where there is one, does the binding in place of the popup layer. What
  // `rules.bind` returns is spread last and so overrides any of the values given here.
  return (core.presentation ?? core.popup).bind(element, {
    inline,
    // The control's own anchor comes first; the `anchor` prop and the trigger are consulted only
    // without it.
    anchor: () =>
      control.anchor() ?? placement?.anchor(element, props().anchor, () => core.triggerElement()),
    position:
      placement && !inline
        ? () => placement.options(props(), { side, align: 'center' }, () => core.element('arrow'))
        : undefined,
    rendered: part && ((listener) => onProps(part, listener)),
    initialFocus:
      press && (() => press.initialFocus(element, props().initialFocus, rules.preferredFocus)),
    // Looked up on demand, since the backdrop may be bound later than the content.
    backdrop: () => core.element('backdrop'),
    ...rules.bind?.(),
  });
}
