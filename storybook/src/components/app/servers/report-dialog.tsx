/*
 * Collects a report and hands it to the caller's onSend, addressed to a server's moderators or to
 * the people who run the service. The checkbox and serverName together settle toOperator, which
 * steers both the text about who reads the report and what is sent. FormDialog runs send and tells
 * the fields whether sending is under way, which locks the note meanwhile. The note is cleared
 * only once onSend has resolved, so a failed send keeps what was typed.
 */
import { useId, useState } from 'react';
import { REPORT_REASONS, type ReportReason } from '#backend/records/report.ts';
import { ChoiceMenu } from '#storybook/src/components/app/choice-menu.tsx';
import { FormDialog } from '#storybook/src/components/app/form-dialog.tsx';
import { useUnsavedText } from '#storybook/src/components/app/use-unsaved-text.ts';
import { Checkbox } from '#storybook/src/components/ui/checkbox.tsx';
import { Field, FieldLabel } from '#storybook/src/components/ui/field.tsx';
import { Textarea } from '#storybook/src/components/ui/textarea.tsx';

const MAX_NOTE = 1_000;
const REASONS = REPORT_REASONS.map(([value, label]) => ({ value, label }));

/**
 * The note is left out, not empty, when nothing was written.
 */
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
  // Empty until a reason is chosen. FormDialog isn't ready before that, which is what the cast to
  // ReportReason in send relies on.
  const [reason, setReason] = useState('');
  const [note, setNote] = useUnsavedText('report');
  const [chosen, setChosen] = useState(false);
  // Whoever it is about may come to own the server meanwhile.
  const toOperator = chosen || serverName === undefined;
  const operators = useId();
  // Ticking the box rewrites this at once. The second text can count on a serverName, as
  // toOperator is true without one.
  const readers = toOperator
    ? 'The people who run Plenora read it. We aim to answer within 2 working days.'
    : `The moderators of ${serverName} read it.`;

  // A note of spaces trims to '', and spreading '' adds no key, so only reason and toOperator go
  // out; ' spam ' adds note: 'spam'. A rejection skips the clearing and passes on to FormDialog.
  async function send() {
    const said = note.trim();
    await onSend({ reason: reason as ReportReason, toOperator, ...(said && { note: said }) });
    setNote('');
  }

  return (
    <FormDialog
      title={`Report ${subject}`}
      description={`${readers} They don't tell anyone who sent it.`}
      action="Send report"
      ready={!!reason}
      confirm="Sends this report, as you"
      onSubmit={send}
      onClose={onClose}
    >
      {(sending) => (
        <>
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
              readOnly={sending}
              className="max-h-60 overflow-y-auto"
            />
          </Field>
          {serverName !== undefined && (
            <div className="flex items-center gap-2.5">
              <Checkbox
                id={operators}
                checked={toOperator}
                onCheckedChange={(checked) => setChosen(checked)}
              />
              <label htmlFor={operators}>Send it to Plenora, not this server's moderators</label>
            </div>
          )}
        </>
      )}
    </FormDialog>
  );
}
