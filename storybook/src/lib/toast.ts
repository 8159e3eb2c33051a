/** The app's notices: every screen reports through this one, in the words of its own options. */
import { X } from 'lucide-react';
import { createElement, type ReactElement } from 'react';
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
  /** What the person is asked before a bot presses the action. */
  actionConfirm?: string;
  cancelConfirm?: string;
  action?: Button;
  cancel?: Button;
};

/** For a notice that stays: it lies over what people need meanwhile. */
export const DISMISS: Button = {
  label: createElement(X, { 'aria-label': 'Dismiss' }),
  onClick() {},
};

/** The queue merges a toast into the one with its id; what that one said and did may not stay behind. */
const BLANK: QueueOptions = {
  type: 'default',
  description: undefined,
  action: undefined,
  cancel: undefined,
  dismissible: undefined,
  onDismiss: undefined,
  data: undefined,
};

function showWith(add: (title: ToastContent, options: QueueOptions) => string) {
  return (title: ToastContent, options?: ToastOptions) =>
    add(title, { ...BLANK, ...toLayers(options) });
}

export const toast = Object.assign(showWith(queue), {
  success: showWith(queue.success),
  error: showWith(queue.error),
  info: showWith(queue.info),
  warning: showWith(queue.warning),
  loading: showWith(queue.loading),
  dismiss: queue.dismiss,
});

export function toLayers(options: ToastOptions = {}): QueueOptions {
  const { icon, actionClassName, actionConfirm, cancelConfirm, action, cancel, ...others } =
    options;
  const data = {
    ...(icon && { icon }),
    ...(actionClassName && { actionClassName }),
    ...(actionConfirm && { actionConfirm }),
    ...(cancelConfirm && { cancelConfirm }),
  };
  return {
    ...others,
    ...(Object.keys(data).length && { data }),
    ...(action && { action: { label: action.label, onAction: () => press(action) } }),
    ...(cancel && { cancel: { label: cancel.label, onCancel: () => press(cancel) } }),
  };
}

/** The toast closes at once, whatever the press sets going. */
function press({ onClick }: Button) {
  onClick();
}
