import type { Toast, Toaster } from '#weftkit/core/components/toast/toaster.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import type { Align } from '#weftkit/core/foundation/platform/sides.ts';

/** A toast on screen, or on its way out. */
export type ToastItem = {
  readonly toast: Toast;
  /** 0 for the newest one shown. */
  readonly index: number;
  readonly leaving: boolean;
};

export type ButtonState = { readonly pending: boolean; readonly error: unknown };

export type ToastState = {
  /** Newest first. */
  items: readonly ToastItem[];
  toaster: Toaster;
  side: 'top' | 'bottom';
  align: Align;
  maxVisible: number;
  alwaysExpanded: boolean;
  /** The key that brings the focus here from anywhere; null for none. */
  shortcut: string | null;
  label: string;
  hovered: boolean;
  focused: boolean;
  /** By the keys of the buttons. */
  buttons: Readonly<Record<string, ButtonState>>;
};

export type ToastContext = PrimitiveContext<
  {
    readonly placed?: boolean | undefined;
    readonly pendingAnnouncement?: string | undefined;
  },
  ToastState
>;

export const shownItems = (items: readonly ToastItem[]) => items.filter(({ leaving }) => !leaving);

export const hasToasts = ({ items }: Pick<ToastState, 'items'>) =>
  items.some(({ leaving }) => !leaving);

export const isExpanded = ({ alwaysExpanded, hovered, focused }: ToastState) =>
  alwaysExpanded || hovered || focused;

export const itemOf = ({ items }: Pick<ToastState, 'items'>, toastId: string) =>
  items.find(({ toast }) => toast.id === toastId);

/** The items for the toasts that are to be shown, with those that have to leave for them. */
export function itemsFor(shown: readonly Toast[], before: readonly ToastItem[]) {
  const staying = shown.map((toast, index) => ({ toast, index, leaving: false }));
  const leaving = before
    .filter(({ toast }) => !shown.some(({ id }) => id === toast.id))
    .map((item) => ({ ...item, leaving: true }));
  return [...staying, ...leaving].sort((a, b) => b.toast.order - a.toast.order);
}
