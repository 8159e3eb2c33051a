import { X } from 'lucide-react';
import { type ComponentProps, createContext, use } from 'react';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { BACKDROP, DIALOG, popupClasses } from '#storybook/src/components/ui/popup-look.ts';
import { holdFocus } from '#storybook/src/lib/hold-focus.ts';
import { styled, styledElement } from '#storybook/src/lib/styled.tsx';
import {
  DialogBackdrop,
  DialogClose,
  DialogContent as KitContent,
  DialogDescription as KitDescription,
  Dialog as KitDialog,
  DialogTitle as KitTitle,
} from '#weftkit/bindings/dialog.tsx';

export { DialogClose, DialogTrigger } from '#weftkit/bindings/dialog.tsx';

/** Whoever shows a dialog only while it is open tells it here that it is about to go: it fades first. */
export const LeavingContext = createContext(false);

export const Dialog = (props: ComponentProps<typeof KitDialog>) => (
  <KitDialog {...props} {...(use(LeavingContext) && { open: false })} />
);

/** For a dialog that stays while it saves: should that fail, what was written is still there. */
export const closeUnless =
  (busy: boolean, onClose: () => void) => (open: boolean, details: { cancel: () => void }) => {
    if (busy) details.cancel();
    else if (!open) onClose();
  };

const SIZES = {
  default: 'max-w-106 px-6 pt-5.5 pb-5',
  /** A field along the upper edge, over what it finds. */
  search:
    'top-[12vh] mt-0 flex max-h-[calc(0.68*var(--visual-viewport-height,100dvh))] max-w-150 flex-col overflow-hidden',
  /** A main pane with an aside: in one column where there is no room for two. */
  workspace:
    'flex h-[var(--visual-viewport-height,100dvh)] max-h-none w-full flex-col overflow-hidden rounded-none md:h-[calc(var(--visual-viewport-height,100dvh)-5rem)] md:w-[calc(100vw-5rem)] md:flex-row md:rounded-2xl',
} as const;

const SHEETS = {
  default: 'px-6 pt-5.5 pb-5',
  search: 'flex flex-col overflow-hidden',
  workspace: 'flex h-full flex-col overflow-hidden',
} as const;

/** Beside the title, in the field's row, and in the workspace's main pane. */
const CLOSE = {
  default: 'end-3.5 top-4',
  search: 'end-4.5 top-3.25',
  workspace: 'end-5.5 top-5.5',
} as const;

type DialogContentProps = ComponentProps<typeof KitContent> & {
  readonly size?: keyof typeof SIZES;
  readonly showCloseButton?: boolean;
};

export function DialogContent({
  size = 'default',
  showCloseButton = true,
  className,
  children,
  ...props
}: DialogContentProps) {
  return (
    <>
      <DialogBackdrop className={BACKDROP} />
      <KitContent
        ref={holdFocus}
        data-size={size}
        {...props}
        className={popupClasses(`${DIALOG} ${SIZES[size]}`, SHEETS[size], className)}
      >
        {(state) => (
          <>
            {typeof children === 'function' ? children(state) : children}
            {showCloseButton && (
              <DialogClose
                aria-label="Close"
                render={<Button variant="ghost" size="icon-sm" />}
                className={`absolute ${CLOSE[size]}`}
              >
                <X />
              </DialogClose>
            )}
          </>
        )}
      </KitContent>
    </>
  );
}

/** Closes the dialog without what its main button would do. */
export const DialogCancel = (props: { readonly disabled?: boolean }) => (
  <DialogClose {...props} render={<Button variant="ghost" />}>
    Cancel
  </DialogClose>
);

/** Keeps clear of the close button in the corner. */
export const DialogHeader = styledElement('div', 'dialog-header', 'mb-4 flex flex-col gap-1 pe-8');

export const DialogTitle = styled(KitTitle, 'wrap-anywhere text-pretty font-semibold text-subject');

export const DialogDescription = styled(
  KitDescription,
  'wrap-anywhere text-pretty text-muted-foreground',
);

export const DialogFooter = styledElement(
  'div',
  'dialog-footer',
  'mt-5 flex flex-wrap items-center justify-end gap-2',
);

export const DialogPane = styledElement(
  'div',
  'dialog-pane',
  'flex min-h-0 min-w-0 flex-1 flex-col bg-background',
);

export const DialogBar = styledElement(
  'div',
  'dialog-bar',
  'flex h-12 shrink-0 items-center gap-2 border-b px-margin',
);

export const DialogAside = styledElement(
  'aside',
  'dialog-aside',
  'flex min-h-0 shrink-0 flex-col overflow-y-auto border-t max-md:max-h-1/2 md:w-72 md:border-s md:border-t-0 lg:w-104',
);
