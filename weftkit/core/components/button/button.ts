/** A button that knows when its action still runs, and keeps what went wrong. */
import { announcePending, runAction } from '#weftkit/core/components/button/action.ts';
import {
  type ButtonElement,
  buttonElement,
  buttonElementAttrs,
  buttonKeydown,
  buttonKeyup,
} from '#weftkit/core/components/button/button-element.ts';
import { buttonRole } from '#weftkit/core/components/button/button-role.ts';
import { isDisabled, watchFormDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { type ChangeDetails, createDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { changeSource } from '#weftkit/core/foundation/kernel/modality.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';

/**
 * The result decides what follows: a promise keeps the button pending until it settles, anything
 * else ends the press at once, and a throw or rejection ends up in `error`.
 */
type ButtonAction = (event: Event, details: ChangeDetails) => unknown;

type ButtonState = {
  disabled: boolean;
  /** Disabled by a fieldset around it. */
  formDisabled: boolean;
  focusableWhenDisabled: boolean;
  type: string;
  element: ButtonElement;
  pending: boolean;
  error: unknown;
};

export const button = definePrimitive({
  name: 'button',
  options: {
    disabled: 'boolean',
    focusableWhenDisabled: 'boolean',
    type: 'string',
    pendingAnnouncement: 'string',
    action: typed<ButtonAction>('action'),
  },
  state: (): ButtonState => ({
    disabled: false,
    formDisabled: false,
    focusableWhenDisabled: false,
    type: 'button',
    element: 'unknown',
    pending: false,
    error: undefined,
  }),
  // An option that is left out goes back to its default. For the type that is 'button', as a
  // native button without one would submit its form.
  sync: ({ disabled = false, focusableWhenDisabled = false, type = 'button' }) => ({
    disabled,
    focusableWhenDisabled,
    type,
  }),
  // Most buttons are never pressed while they're there.
  asleep: () => true,
  api(context) {
    const { store } = context;
    // The message waits a second: an action that settles after 300 ms clears the timer and is
    // never announced, one that takes 3 s is announced once.
    announcePending(context, () => store.get().pending);
    return {
      internal: {
        press(event: Event, action = context.options().action) {
          const state = store.get();
          // A press during a running action is dropped, not queued, so two quick clicks on a slow
          // action run it once. preventDefault also keeps a link from being followed or a form
          // from being submitted.
          if (isDisabled(state) || state.pending) {
            event.preventDefault();
            return;
          }
          const source = changeSource('action', event);
          const details = createDetails({ reason: 'action', event }, source);
          // Cleared before the action runs: one that throws at once sets `error` inside runAction,
          // and clearing later would wipe it.
          store.set({ error: undefined });
          runAction(() => action?.(event, details), source, {
            pending: (pending) => store.set({ pending }),
            failed: (error) => store.set({ error }),
          });
        },
      },
    };
  },
  slots: (slot) => ({
    root: slot({
      role: buttonRole((state: ButtonState) => state.element),
      roles: ['button'],
      focus: 'tab-stop',
      state: ({ pending, error, ...state }) => ({ disabled: isDisabled(state), pending, error }),
      attrs(state) {
        const disabled = isDisabled(state);
        const { element, type, pending, focusableWhenDisabled: focusable } = state;
        // A button that is pending but not disabled gets aria-disabled without the native
        // attribute, so it can keep the focus while press ignores it.
        const attributes = buttonElementAttrs(element, { type, disabled, focusable });
        return {
          ...attributes,
          'aria-disabled': pending && !disabled ? 'true' : attributes['aria-disabled'],
          'aria-busy': pending ? 'true' : undefined,
          'data-disabled': disabled ? '' : undefined,
          'data-pending': pending ? '' : undefined,
        };
      },
      on: {
        keydown: (event, part) => buttonKeydown(event, part.el),
        keyup: (event, part) => buttonKeyup(event, part.el),
      },
      press: (part, event) => part.api.internal.press(event),
      asleep(element, { store }) {
        // Until now the element counted as native. A div turns from 'unknown' to 'other' here,
        // which gives it the button role and, unless disabled, tabindex 0, and drops its type.
        store.set({ element: buttonElement(element) });
        return watchFormDisabled(element, store);
      },
    }),
  }),
});
