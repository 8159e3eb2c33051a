/** The app's notices: every screen reports through this one, in the words of its own options. */
import type { ReactElement } from 'react';
import {
  type ToastOptions as QueueOptions,
  toast as queue,
  type ToastContent,
} from '#weftkit/core/components/toast/toaster.ts';

type Button = { label: ToastContent; onClick: () => unknown };

export type ToastOptions = Omit<QueueOptions, 'action' | 'cancel' | 'data'> & {
  /** Shown in place of the icon of its type. */
  icon?: ReactElement;
  actionClassName?: string;
  action?: Button;
  cancel?: Button;
};

export const toast = Object.assign(
  (title: ToastContent, options?: ToastOptions) => queue(title, toLayers(options)),
  {
    success: (title: ToastContent, options?: ToastOptions) =>
      queue.success(title, toLayers(options)),
    error: (title: ToastContent, options?: ToastOptions) => queue.error(title, toLayers(options)),
    info: (title: ToastContent, options?: ToastOptions) => queue.info(title, toLayers(options)),
    warning: (title: ToastContent, options?: ToastOptions) =>
      queue.warning(title, toLayers(options)),
    loading: (title: ToastContent, options?: ToastOptions) =>
      queue.loading(title, toLayers(options)),
    dismiss: queue.dismiss,
  },
);

export function toLayers(options: ToastOptions = {}): QueueOptions {
  const { icon, actionClassName, action, cancel, ...others } = options;
  return {
    ...others,
    ...((icon || actionClassName) && {
      data: { ...(icon && { icon }), ...(actionClassName && { actionClassName }) },
    }),
    ...(action && { action: { label: action.label, onAction: () => press(action) } }),
    ...(cancel && { cancel: { label: cancel.label, onCancel: () => press(cancel) } }),
  };
}

/** The toast closes at once, whatever the press sets going. */
function press({ onClick }: Button) {
  onClick();
}
