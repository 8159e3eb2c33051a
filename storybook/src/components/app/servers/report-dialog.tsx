import { useId, useState } from 'react';
import { REPORT_REASONS, type ReportReason } from '#backend/records/report.ts';
import { ChoiceMenu } from '#storybook/src/components/app/choice-menu.tsx';
import { useUnsavedText } from '#storybook/src/components/app/unsaved-texts.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Checkbox } from '#storybook/src/components/ui/checkbox.tsx';
import {
  closeUnless,
  Dialog,
  DialogCancel,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { Field, FieldLabel } from '#storybook/src/components/ui/field.tsx';
import { Textarea } from '#storybook/src/components/ui/textarea.tsx';
import { failureWords } from '#storybook/src/lib/failure-words.ts';
import { toast } from '#storybook/src/lib/toast.ts';

const MAX_NOTE = 1_000;
const REASONS = REPORT_REASONS.map(([value, label]) => ({ value, label }));

export type ReportInput = { reason: ReportReason; note?: string; toOperator: boolean };

type ReportDialogProps = {
  /** Whom or what it is about. */
  readonly subject: string;
  /** Without one, it goes to whoever runs the service. */
  readonly serverName?: string | undefined;
  /** What it fails with is shown, and the dialog stays. */
  readonly onSend: (report: ReportInput) => Promise<unknown>;
  readonly onClose: () => void;
};

export function ReportDialog({ subject, serverName, onSend, onClose }: ReportDialogProps) {
  const [reason, setReason] = useState('');
  const [note, setNote] = useUnsavedText('report');
  const [toOperator, setToOperator] = useState(serverName === undefined);
  const [busy, setBusy] = useState(false);
  const operators = useId();
  const readers = toOperator
    ? 'The people who run Plenora read it. We aim to answer within 2 working days.'
    : `The moderators of ${serverName} read it.`;

  async function send() {
    const said = note.trim();
    setBusy(true);
    try {
      await onSend({ reason: reason as ReportReason, toOperator, ...(said && { note: said }) });
      setNote('');
      onClose();
    } catch (error) {
      toast.error(failureWords(error, 'Something went wrong.'));
    }
    setBusy(false);
  }

  return (
    <Dialog open onOpenChange={closeUnless(busy, onClose)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Report {subject}</DialogTitle>
          <DialogDescription>{readers} They don't tell anyone who sent it.</DialogDescription>
        </DialogHeader>
        <div className="grid gap-3.5">
          <Field>
            <FieldLabel>Reason</FieldLabel>
            <ChoiceMenu
              items={REASONS}
              value={reason}
              onValueChange={setReason}
              placeholder="Choose a reason"
            />
          </Field>
          <Field>
            <FieldLabel>What happened (optional)</FieldLabel>
            <Textarea
              value={note}
              onValueChange={setNote}
              maxLength={MAX_NOTE}
              className="max-h-60 overflow-y-auto"
            />
          </Field>
          {serverName !== undefined && (
            <div className="flex items-center gap-2.5">
              <Checkbox
                id={operators}
                checked={toOperator}
                onCheckedChange={(checked) => setToOperator(checked)}
              />
              <label htmlFor={operators}>Send it to Plenora, not this server's moderators</label>
            </div>
          )}
        </div>
        <DialogFooter>
          <DialogCancel disabled={busy} />
          <Button
            disabled={!reason || busy}
            focusableWhenDisabled={busy}
            data-agent-confirm="Sends this report, as you"
            onClick={send}
          >
            Send report
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
