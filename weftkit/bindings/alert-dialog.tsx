/*
 * Makes the React parts of the alert dialog by handing its core definition to `dialogParts`, and
 * exports them under their public names.
 */
import { dialogParts } from '#weftkit/bindings/dialog-parts.tsx';
import { alertDialog } from '#weftkit/core/components/dialog/alert-dialog.ts';

export const {
  Root: AlertDialog,
  Trigger: AlertDialogTrigger,
  Backdrop: AlertDialogBackdrop,
  Content: AlertDialogContent,
  Title: AlertDialogTitle,
  Description: AlertDialogDescription,
  Close: AlertDialogClose,
  Shortcut: AlertDialogShortcut,
} = dialogParts(alertDialog, 'AlertDialog');
