/** Where the app's notices appear. The frame of the app has one; everybody reports through `toast`. */
import { CircleCheck, Info, OctagonX, TriangleAlert } from 'lucide-react';
import type { ComponentType, CSSProperties, MouseEvent, ReactNode } from 'react';
import { buttonVariants } from '#storybook/src/components/ui/button.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import type { ToastOptions } from '#storybook/src/lib/toast.ts';
import {
  Toast,
  ToastAction,
  ToastClose,
  ToastDescription,
  ToastRegion,
  ToastTitle,
} from '#weftkit/bindings/toast-parts.tsx';
import type { Toast as ToastRecord, ToastType } from '#weftkit/core/components/toast/toaster.ts';

type Side = 'top' | 'bottom';
type Length = number | string;

type ToasterProps = {
  readonly position?: `${Side}-${'left' | 'center' | 'right'}`;
  /** The distance from the window's edge, in pixels or as a length. */
  readonly offset?: Length | Partial<Record<Side, Length>>;
  readonly className?: string;
};

const ALIGNS = {
  left: ['start', 'left-4'],
  right: ['end', 'right-4'],
  center: ['center', 'left-1/2 -translate-x-1/2 transform-none'],
} as const;

export function Toaster({ position = 'bottom-right', offset = 24, className }: ToasterProps) {
  const [side, place] = position.split('-') as [Side, keyof typeof ALIGNS];
  const [align, aligned] = ALIGNS[place] ?? ALIGNS.center;
  const distance = typeof offset === 'object' ? (offset[side] ?? 24) : offset;
  return (
    <ToastRegion
      side={side}
      align={align}
      maxVisible={3}
      style={{ [side]: distance } satisfies CSSProperties}
      className={cn('toaster w-89 max-w-[calc(100vw-2rem)]', aligned, className)}
    >
      {(toast) => <ShownToast toast={toast} />}
    </ToastRegion>
  );
}

const ICONS: Readonly<Partial<Record<ToastType, [ComponentType<{ className: string }>, string]>>> =
  {
    success: [CircleCheck, 'text-success'],
    info: [Info, 'text-muted-foreground'],
    warning: [TriangleAlert, 'text-warning'],
    error: [OctagonX, ''],
    loading: [QuietSpinner, 'text-muted-foreground'],
  };

/** What the person is asked before a bot presses an action of that name: the first time they were, too. */
const ASKS: ReadonlyMap<unknown, string> = new Map([
  ['Undo', 'Takes back what was just done'],
  ['Retry', 'Tries again what has failed'],
  ['Try again', 'Tries again what has failed'],
  ['Rejoin', 'Joins the call, where others hear you'],
  ['Open settings', 'Opens the settings of this computer'],
]);

/**
 * Who presses a notice goes on writing where they were. The next notice would take the focus otherwise, and
 * stay for as long as it has it.
 */
const keepFocus = (press: MouseEvent) => press.preventDefault();

function ShownToast({ toast }: { toast: ToastRecord }) {
  const { icon, actionClassName, actionConfirm, cancelConfirm } = (toast.data ?? {}) as Pick<
    ToastOptions,
    'icon' | 'actionClassName' | 'actionConfirm' | 'cancelConfirm'
  >;
  const [Icon, color] = ICONS[toast.type] ?? [];
  return (
    <Toast
      className={cn(
        'toaster-toast flex min-h-11 items-center gap-2.75 overflow-hidden rounded-xl bg-popover py-1.5 ps-3.5 pe-2 text-body shadow-float',
        toast.type === 'error' && 'text-destructive',
      )}
    >
      {icon ? (
        <span className="grid shrink-0 place-items-center">{icon}</span>
      ) : (
        Icon && (
          <span aria-hidden="true">
            <Icon className={color ?? ''} />
          </span>
        )
      )}
      <div className="wrap-anywhere min-w-0 flex-1 py-1">
        {/* Above a second line, it says whom or what that is about. */}
        <ToastTitle className="not-last:font-medium not-last:leading-4.5" />
        <ToastDescription
          className={cn('text-caption', toast.type !== 'error' && 'text-muted-foreground')}
        />
      </div>
      {toast.cancel && (
        <ToastClose
          action={toast.cancel.onCancel}
          data-agent-confirm={cancelConfirm}
          onMouseDown={keepFocus}
          className={buttonVariants({
            variant: 'ghost',
            size: 'sm',
            className: 'text-foreground',
          })}
        >
          {toast.cancel.label as ReactNode}
        </ToastClose>
      )}
      {toast.action && (
        <ToastAction
          data-agent-confirm={actionConfirm ?? ASKS.get(toast.action.label)}
          onMouseDown={keepFocus}
          className={buttonVariants({ size: 'sm', className: actionClassName })}
        />
      )}
    </Toast>
  );
}
