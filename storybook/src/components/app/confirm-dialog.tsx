/*
 * Asks for a confirmation, which may need a phrase copied, a reason given or a button held. The
 * dialog is open from its first render and closes itself: `confirm` awaits the owner's callback,
 * shows a failure as a toast and then sets `open` to false. `onClose` follows once the closing is
 * complete. Nothing opens it again, so the owner has to mount a new one for the next question.
 */
import { useState } from 'react';
import { useUnsavedText } from '#storybook/src/components/app/use-unsaved-text.ts';
import {
  AlertDialog,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '#storybook/src/components/ui/alert-dialog.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { closeUnless } from '#storybook/src/components/ui/dialog.tsx';
import { HoldButton } from '#storybook/src/components/ui/hold-button.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { failureWords } from '#storybook/src/lib/failure-words.ts';
import { toast } from '#storybook/src/lib/toast.ts';

const MAX_REASON = 300;

type ConfirmDialogProps = {
  readonly title: string;
  readonly description: string;
  /** What the button does, in its own words. */
  readonly action: string;
  /** Has to be typed exactly so before the button works. */
  readonly typed?: string | undefined;
  /** Asks for a reason, under these words. */
  readonly reason?: string | undefined;
  /** The button has to be held. */
  readonly hold?: boolean | undefined;
  /**
   * May give a promise, which is awaited before the dialog closes. To report a failure it has to
   * throw or reject, as the value it gives is ignored.
   */
  readonly onConfirm: (reason: string) => unknown;
  readonly onClose: () => void;
};

/** Asks before something that can't be taken back. It closes afterwards, whether that worked or not. */
export function ConfirmDialog({
  title,
  description,
  action,
  typed,
  reason,
  hold = false,
  onConfirm,
  onClose,
}: ConfirmDialogProps) {
  const [open, setOpen] = useState(true);
  const [busy, setBusy] = useState(false);
  const [copy, setCopy] = useState('');
  const [why, setWhy] = useUnsavedText('reason');

  async function confirm() {
    // The confirming button isn't disabled while the callback runs, so this is what keeps a second
    // press from running it twice.
    if (busy) return;
    setBusy(true);
    try {
      await onConfirm(why);
      // Reached only when nothing was thrown, so a failed attempt doesn't clear the reason.
      setWhy('');
    } catch (error) {
      toast.error(failureWords(error, 'Something went wrong.'));
    }
    setBusy(false);
    setOpen(false);
  }

  // Shared by the plain button and the one to hold. The comparison is exact: where `typed` is
  // "general", both "General" and "general " leave the button disabled. Without `typed` it works
  // at once.
  const button = {
    variant: 'destructive',
    disabled: typed !== undefined && copy !== typed,
    'data-agent-confirm': `${title} ${description}`,
  } as const;

  // Cancel is disabled while busy. For the button to hold, the first letter of the action is
  // lowered: "Delete channel" reads "Hold to delete channel".
  return (
    <AlertDialog
      open={open}
      onOpenChange={closeUnless(busy, () => setOpen(false))}
      onOpenChangeComplete={(isOpen) => {
        // Waits for the end of the closing, so an owner that unmounts the dialog here doesn't cut
        // its transition short.
        if (!isOpen) onClose();
      }}
    >
      <AlertDialogContent initialFocus={(typed ?? reason) ? 'input' : 'auto'}>
        <AlertDialogHeader>
          <AlertDialogTitle>{title}</AlertDialogTitle>
          <AlertDialogDescription>{description}</AlertDialogDescription>
        </AlertDialogHeader>
        {typed !== undefined && (
          <Input
            aria-label={typed}
            placeholder={typed}
            value={copy}
            onValueChange={setCopy}
            className="mt-4"
          />
        )}
        {reason !== undefined && (
          <Input
            aria-label={reason}
            placeholder={reason}
            maxLength={MAX_REASON}
            value={why}
            onValueChange={setWhy}
            className="mt-4"
          />
        )}
        <AlertDialogFooter>
          <AlertDialogCancel disabled={busy}>Cancel</AlertDialogCancel>
          {hold ? (
            <HoldButton {...button} onHold={() => void confirm()}>
              {`Hold to ${action.charAt(0).toLowerCase()}${action.slice(1)}`}
            </HoldButton>
          ) : (
            <Button {...button} onClick={confirm}>
              {action}
            </Button>
          )}
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}
