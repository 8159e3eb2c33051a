/*
 * Shows a form for a title and a description, hands the trimmed pair to `onCreate`, and closes
 * once that has succeeded. The text lives in `useUnsavedText`, the waiting and the error words in
 * `useRun`, and the question about discarding in `useAskToDiscard`. While that question is asked,
 * it takes the place of the buttons at the foot of the form. Losing the right to edit disables the
 * fields and the submit button but leaves the text as it was typed.
 */
import { MAX_TICKET_DETAIL, MAX_TICKET_TITLE } from '#backend/records/project.ts';
import { NEW_TICKET, useUnsavedText } from '#storybook/src/components/app/use-unsaved-text.ts';
import { Alert, AlertDescription, AlertTitle } from '#storybook/src/components/ui/alert.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { Field, FieldGroup, FieldLabel } from '#storybook/src/components/ui/field.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { Textarea } from '#storybook/src/components/ui/textarea.tsx';
import { useAskToDiscard } from '#storybook/src/hooks/use-ask-to-discard.ts';
import { useRun } from '#storybook/src/hooks/use-run.ts';

type NewTicketDialogProps = {
  readonly canEdit: boolean;
  /** Fails with words for the person. */
  readonly onCreate: (ticket: { title: string; detail: string }) => Promise<unknown>;
  readonly onClose: () => void;
  /** Where the focus goes afterwards. */
  readonly returnTo: () => HTMLElement | null;
};

export function NewTicketDialog({ canEdit, onCreate, onClose, returnTo }: NewTicketDialogProps) {
  const [title, setTitle] = useUnsavedText(NEW_TICKET.title);
  const [detail, setDetail] = useUnsavedText(NEW_TICKET.detail);
  const { busy, error, run } = useRun('Couldn’t save the ticket. Your draft is kept. Try again.');
  // `asks` swaps the footer for the question. Cancel goes through `leave`, whereas `create` and
  // the discard button call `close` directly, as neither has anything left to ask.
  const { asks, setAsks, leave, close, onOpenChange } = useAskToDiscard({
    isBusy: () => busy,
    hasDraft: !!(title || detail),
    // The drafts are emptied here and nowhere else in this component, so a save that fails leaves
    // them in the fields.
    onClose() {
      setTitle('');
      setDetail('');
      onClose();
    },
  });

  // A rejection from `onCreate` skips `close` and ends up in `run`, whose `error` fills the alert.
  // The trimming applies only to what is sent: `  Fix login ` goes out as `Fix login` while the
  // field still holds the spaces.
  async function create() {
    await onCreate({ title: title.trim(), detail: detail.trim() });
    close();
  }

  // The dialog is open for as long as it is mounted, so whoever renders it has to take it away in
  // `onClose`.
  return (
    <Dialog open onOpenChange={onOpenChange}>
      <DialogContent showCloseButton={false} initialFocus="input" finalFocus={returnTo}>
        <form
          onSubmit={(event) => {
            // Otherwise the browser would submit the form itself and leave the page.
            event.preventDefault();
            // `required` accepts a title of three spaces. Trimmed, it is empty and stops here, as
            // it also does at the disabled state of the button.
            if (canEdit && title.trim()) void run(create);
          }}
        >
          <DialogHeader>
            <DialogTitle>New ticket</DialogTitle>
          </DialogHeader>
          <FieldGroup>
            <Field>
              <FieldLabel>Title</FieldLabel>
              <Input
                required
                maxLength={MAX_TICKET_TITLE}
                autoComplete="off"
                disabled={!canEdit}
                readOnly={busy}
                value={title}
                onValueChange={setTitle}
              />
            </Field>
            <Field>
              <FieldLabel>Description</FieldLabel>
              <Textarea
                rows={4}
                maxLength={MAX_TICKET_DETAIL}
                disabled={!canEdit}
                readOnly={busy}
                value={detail}
                onValueChange={setDetail}
              />
            </Field>
            {!canEdit && (
              <Alert role="status">
                <AlertTitle>View only</AlertTitle>
                <AlertDescription>
                  You no longer have permission to edit tickets. Your draft is kept.
                </AlertDescription>
              </Alert>
            )}
            {error && (
              <Alert variant="destructive">
                <AlertTitle>Ticket not saved</AlertTitle>
                <AlertDescription>{error}</AlertDescription>
              </Alert>
            )}
          </FieldGroup>
          {asks ? (
            <div role="alertdialog" aria-label="Discard your changes?" className="mt-5">
              <p className="font-medium">Discard your changes?</p>
              <p className="text-muted-foreground text-note">Your changes have not been saved.</p>
              <DialogFooter className="mt-3">
                <Button autoFocus variant="ghost" onClick={() => setAsks(false)}>
                  Keep editing
                </Button>
                <Button variant="destructive" onClick={close}>
                  Discard changes
                </Button>
              </DialogFooter>
            </div>
          ) : (
            <DialogFooter>
              <Button variant="ghost" disabled={busy} onClick={leave}>
                Cancel
              </Button>
              <Button
                type="submit"
                data-agent-confirm={`Creates the ticket "${title.trim()}" as you`}
                disabled={busy || !canEdit || !title.trim()}
                data-pending={busy ? '' : undefined}
              >
                {busy ? 'Creating…' : 'Create ticket'}
              </Button>
            </DialogFooter>
          )}
        </form>
      </DialogContent>
    </Dialog>
  );
}
