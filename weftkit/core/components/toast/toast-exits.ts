/** Keeps each toast that leaves until its exit is over. */
import type { ToastContext } from '#weftkit/core/components/toast/toast-state.ts';
import { animateOut } from '#weftkit/core/foundation/motion/transitions.ts';

type ExitHandlers = {
  /** Runs before the exit starts. */
  onLeave(root: HTMLElement): void;
  /** The toast is wanted again before its exit is over. */
  onReturn(toastId: string): void;
  /** The toast isn't among the items any more. */
  onGone(toastId: string): void;
};

export function createToastExits(
  { store, element }: Pick<ToastContext, 'store' | 'element'>,
  { onLeave, onReturn, onGone }: ExitHandlers,
) {
  /** The exits that run, by their cancels. */
  const exits = new Map<string, () => void>();

  const finish = (toastId: string) => {
    exits.delete(toastId);
    const items = store.get().items.filter(({ toast }) => toast.id !== toastId);
    store.set({ items });
    onGone(toastId);
  };

  const start = (toastId: string) => {
    let canceled = false;
    // There before the exit, since what follows changes the state again.
    exits.set(toastId, () => {
      canceled = true;
    });
    const root = element('root', toastId);
    if (!root) {
      queueMicrotask(() => canceled || finish(toastId));
      return;
    }
    onLeave(root);
    if (canceled) return;
    const cancel = animateOut(root, () => finish(toastId));
    // Without anything to animate, it's over already.
    if (exits.has(toastId)) exits.set(toastId, cancel);
  };

  return {
    update() {
      for (const { toast, leaving } of store.get().items) {
        const cancel = exits.get(toast.id);
        if (leaving && !cancel) start(toast.id);
        if (leaving || !cancel) continue;
        exits.delete(toast.id);
        cancel();
        onReturn(toast.id);
      }
    },
    destroy() {
      for (const cancel of exits.values()) cancel();
      exits.clear();
    },
  };
}
