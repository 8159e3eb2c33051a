/** The buttons of toasts, whose actions may take their time. */
import { announcePending, runAction } from '#weftkit/core/components/button/action.ts';
import type { ButtonState, ToastContext } from '#weftkit/core/components/toast/toast-state.ts';
import type { RunAction } from '#weftkit/core/components/toast/toaster.ts';
import { changeSource } from '#weftkit/core/foundation/kernel/modality.ts';

type ToastPress = {
  readonly toast: string;
  readonly action: RunAction | undefined;
  /** Whether the toast closes once the action has succeeded. */
  readonly dismiss: boolean;
  readonly reason: 'action' | 'close-press';
};

export function createToastButtons(
  context: ToastContext,
  close: (toastId: string, reason: string, event: Event) => boolean,
) {
  const { store } = context;
  /** The toast that each button belongs to, once it was pressed. */
  const toasts = new Map<string, string>();

  const set = (key: string, state: ButtonState) => {
    // The toast may be gone by now.
    if (toasts.has(key)) store.set({ buttons: { ...store.get().buttons, [key]: state } });
  };
  const forget = (keys: readonly string[]) => {
    if (!keys.length) return;
    const left = Object.entries(store.get().buttons).filter(([key]) => !keys.includes(key));
    for (const key of keys) toasts.delete(key);
    store.set({ buttons: Object.fromEntries(left) });
  };
  const buttonsOf = (toastId: string) =>
    [...toasts.keys()].filter((key) => toasts.get(key) === toastId);
  const isPending = (key: string) => store.get().buttons[key]?.pending === true;

  announcePending(context, () => Object.keys(store.get().buttons).some(isPending));

  return {
    press(key: string, { toast, action, dismiss, reason }: ToastPress, event: Event) {
      if (isPending(key)) {
        // Nor does a link lead anywhere meanwhile.
        event.preventDefault();
        return;
      }
      toasts.set(key, toast);
      runAction((details) => action?.(details), changeSource(reason, event), {
        pending: (pending) => set(key, { pending, error: undefined }),
        done() {
          forget([key]);
          if (dismiss) close(toast, reason, event);
        },
        failed: (error) => set(key, { pending: false, error }),
      });
    },
    isWorking: (toastId: string) => buttonsOf(toastId).some(isPending),
    forget: (toastId: string) => forget(buttonsOf(toastId)),
  };
}
