/*
 * Gives the kit's alert dialog the look of this program. The content carries the `group/alert`
 * class and a `data-size`, and the header and footer take their layout from these, so both have to
 * stand inside it. Action and cancel are the same closing part of the kit, drawn as a `Button`,
 * and differ in the value they close with. What an action does comes in through its own props, as
 * with the `onClick` that `useConfirm` passes.
 */
import { type ComponentProps, use } from 'react';
import { Button, type ButtonProps } from '#storybook/src/components/ui/button.tsx';
import { LeavingContext } from '#storybook/src/components/ui/dialog.tsx';
import { BACKDROP, DIALOG } from '#storybook/src/components/ui/popup-look.ts';
import { confirmOf } from '#storybook/src/lib/confirm-of.ts';
import { styled, styledElement, withClasses } from '#storybook/src/lib/styled.tsx';
import {
  AlertDialogBackdrop,
  AlertDialogClose,
  AlertDialogContent as KitContent,
  AlertDialogDescription as KitDescription,
  AlertDialog as KitDialog,
  AlertDialogTitle as KitTitle,
} from '#weftkit/bindings/alert-dialog.tsx';

export { AlertDialogTrigger } from '#weftkit/bindings/alert-dialog.tsx';

/**
 * `open: false` is spread last, so it wins over the caller's `open` while the context holds
 * something truthy. Otherwise nothing is spread, and a dialog without an `open` prop stays without
 * one.
 */
export const AlertDialog = (props: ComponentProps<typeof KitDialog>) => (
  <KitDialog {...props} {...(use(LeavingContext) && { open: false })} />
);

type ContentProps = ComponentProps<typeof KitContent> & { readonly size?: 'default' | 'sm' };

/**
 * Brings its own backdrop, so callers don't draw one. `size` needs its default here: the header's
 * wide layout matches `data-size=default` and would not apply without the attribute.
 */
export const AlertDialogContent = ({ size = 'default', className, ...props }: ContentProps) => (
  <>
    <AlertDialogBackdrop className={BACKDROP} />
    <KitContent
      data-size={size}
      {...props}
      className={withClasses(
        ['group/alert px-6 pt-5.5 pb-5', DIALOG, size === 'sm' ? 'max-w-80' : 'max-w-106'],
        className,
      )}
    />
  </>
);

/** A media element stands above the title, or beside it where there is room. */
export const AlertDialogHeader = styledElement(
  'div',
  'alert-dialog-header',
  'grid justify-items-center gap-x-4 gap-y-1 text-center *:data-[slot=alert-dialog-media]:mb-2 sm:group-data-[size=default]/alert:justify-items-start sm:group-data-[size=default]/alert:text-start sm:group-data-[size=default]/alert:has-data-[slot=alert-dialog-media]:grid-cols-[auto_1fr] sm:group-data-[size=default]/alert:*:data-[slot=alert-dialog-media]:row-span-2 sm:group-data-[size=default]/alert:*:data-[slot=alert-dialog-media]:mb-0',
);

/**
 * With cancel written first, as in `useConfirm`, the reversed column puts the action on top on
 * narrow screens, and the row puts it at the end on wider ones. A small dialog shows two equal
 * columns instead.
 */
export const AlertDialogFooter = styledElement(
  'div',
  'alert-dialog-footer',
  'mt-5 flex flex-col-reverse gap-2 group-data-[size=sm]/alert:grid group-data-[size=sm]/alert:grid-cols-2 sm:flex-row sm:justify-end',
);

export const AlertDialogTitle = styled(
  KitTitle,
  'wrap-anywhere text-pretty font-semibold text-subject',
);

export const AlertDialogDescription = styled(
  KitDescription,
  'wrap-anywhere text-pretty text-muted-foreground',
);

type CloseProps = ComponentProps<typeof AlertDialogClose> & Pick<ButtonProps, 'variant' | 'size'>;

/**
 * The value and `data-agent-confirm` stand before the props, so a caller can replace them:
 * `useConfirm` gives the question's title in place of what `confirmOf` takes from the children.
 * `render` comes last and can't be replaced.
 */
export const AlertDialogAction = ({ variant, size, ...props }: CloseProps) => (
  <AlertDialogClose
    value="confirm"
    data-agent-confirm={confirmOf(props.children)}
    {...props}
    render={<Button variant={variant} size={size} />}
  />
);

export const AlertDialogCancel = ({ variant = 'outline', size, ...props }: CloseProps) => (
  <AlertDialogClose value="cancel" {...props} render={<Button variant={variant} size={size} />} />
);
