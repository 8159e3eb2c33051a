/** The parts of a toast region. The root is a toast: there's one for each. */
import type { ToastApi } from '#weftkit/core/components/toast/toast-api.ts';
import {
  hasToasts,
  isExpanded,
  itemOf,
  type ToastState,
} from '#weftkit/core/components/toast/toast-state.ts';
import type { RunAction } from '#weftkit/core/components/toast/toaster.ts';
import { idPart } from '#weftkit/core/foundation/kernel/attributes.ts';
import { css } from '#weftkit/core/foundation/kernel/css.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import type { SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import { ariaKeyshortcuts } from '#weftkit/core/foundation/platform/shortcut-text.ts';

type Slot = SlotMaker<ToastState, ToastApi>;

export const toastSlots = (slot: Slot) => ({
  region: slot({
    // Leaving toasts don't count in `hasToasts`, so the role goes as soon as the last toast starts
    // to leave. The label depends on the same test, so the region has its role and its name at the
    // same times.
    role: (state) => (hasToasts(state) ? 'region' : undefined),
    roles: ['region'],
    state: (state) => ({
      side: state.side,
      align: state.align,
      expanded: isExpanded(state),
      toasts: state.items,
    }),
    attrs(state) {
      const { side, align, label, shortcut } = state;
      const named = hasToasts(state);
      return {
        'aria-label': named ? label : undefined,
        'aria-keyshortcuts': named && shortcut ? ariaKeyshortcuts(shortcut) : undefined,
        'data-side': side,
        'data-align': align,
        'data-expanded': isExpanded(state) ? '' : undefined,
      };
    },
    on: { keydown: (event, { el, api }) => api.internal.regionKeydown(event, el) },
    bind: (element, { api }) => api.internal.bindRegion(element),
  }),

  list: slot({}),

  root: slot({
    focus: 'tab-stop',
    props: { value: 'key' },
    // Leaving items still count: toast-exits takes an item out of the state only once its exit is
    // over.
    present: (state, { key }) => itemOf(state, key) !== undefined,
    // Without an item, the defaults describe a toast on its way out: index -1 is never the front.
    state(state, { key }) {
      const { toast, index = -1, leaving = true } = itemOf(state, key) ?? {};
      const type = toast?.type ?? 'default';
      return { type, index, front: index === 0, expanded: isExpanded(state), leaving };
    },
    // A leaving item keeps its old index. When the newest toast closes, the next one gets index 0
    // too, so `data-front` has to leave out the leaving one. `touch-action: none` stops the
    // browser from taking a touch drag for scrolling, which would end the pointer events a swipe
    // needs; toasts that can't be dismissed keep scrolling.
    attrs(state, { key }) {
      const { toast, index, leaving } = itemOf(state, key) ?? {};
      return {
        tabindex: '0',
        'data-type': toast?.type,
        'data-front': index === 0 && !leaving ? '' : undefined,
        'data-expanded': isExpanded(state) ? '' : undefined,
        style: toast?.dismissible === false ? undefined : css({ 'touch-action': 'none' }),
      };
    },
    on: {
      keydown(event, { key, store, api }) {
        // Only an explicit `false` refuses. The key's default then stays untouched.
        const refuses = itemOf(store.get(), key)?.toast.dismissible === false;
        if (event.key !== 'Escape' || refuses) return;
        event.preventDefault();
        api.internal.close(key, 'escape-key', event);
      },
      pointerdown: (event, { el, key, api }) => api.internal.swipe(el, key, event),
    },
    bind: (element, { key, api }) => api.internal.bindToast(element, key),
  }),

  title: labelSlot(slot, 'title'),
  description: labelSlot(slot, 'description'),

  action: slot({
    props: {
      id: 'id',
      toast: 'string',
      onAction: typed<RunAction>('action'),
      dismiss: 'boolean',
    },
    state: buttonState,
    attrs: buttonAttrs,
    // The button's own props win over the toast's action. As `??` skips only null and undefined, a
    // `dismiss` of false from either place keeps the toast open; with neither given, it closes.
    press({ key, props, store, api }, event) {
      const { toast = '' } = props;
      const given = itemOf(store.get(), toast)?.toast.action;
      const action = props.onAction ?? given?.onAction;
      const dismiss = props.dismiss ?? given?.dismiss ?? true;
      api.internal.press(key, { toast, action, dismiss, reason: 'action' }, event);
    },
  }),

  close: slot({
    props: { id: 'id', toast: 'string', action: typed<RunAction>('action') },
    state: buttonState,
    attrs: buttonAttrs,
    // The toast closes only after `action` succeeds. A failure leaves it open, with the error in
    // the button's state.
    press({ key, props: { toast = '', action }, api }, event) {
      api.internal.press(key, { toast, action, dismiss: true, reason: 'close-press' }, event);
    },
  }),
});

/**
 * Defined below its use, which works because `toastSlots` reads it only when called, after this
 * module has run.
 */
const labelSlot = (slot: Slot, name: string) =>
  slot({
    props: { value: 'key' },
    // The name at the end keeps the ids of one toast's title and description apart; the toast's
    // `aria-labelledby` and `aria-describedby` point to them.
    attrs: (_state, { id, key }) => ({ id: `${id}-${idPart(key)}-${name}` }),
    bind(_element, { key, api }) {
      const { label } = api.internal;
      label(key);
      // Another part may take its place at once.
      return () => queueMicrotask(() => label(key));
    },
  });

/**
 * `buttons` has an entry only from a press until its success, or after a failure; otherwise the
 * defaults hold.
 */
function buttonState({ buttons }: ToastState, { key }: { readonly key: string }) {
  return { pending: false, error: undefined, ...buttons[key] };
}

/**
 * `aria-disabled` leaves the button focusable while it works; toast-buttons ignores further
 * presses until then.
 */
function buttonAttrs(state: ToastState, part: { readonly key: string }) {
  const { pending } = buttonState(state, part);
  return {
    'data-pending': pending ? '' : undefined,
    'aria-busy': pending ? 'true' : undefined,
    'aria-disabled': pending ? 'true' : undefined,
  };
}
