/*
 * Has the person verify their email with a mailed code. `verifyEmail` serves both steps: called
 * without a code it asks for the mail, called with one it checks it. Both go through the same
 * `run`, so they share `busy` and `error`, and a failed step leaves the dialog open with what was
 * typed.
 */
import { useState } from 'react';
import { BAD_CODE, type Sentences, useStep } from '#src/account/use-step.ts';
import { verifyEmail } from '#src/lib/backend/link.ts';
import { VerifyEmailDialog } from '#storybook/src/components/app/account/account-dialogs.tsx';
import { toast } from '#storybook/src/lib/toast.ts';

/**
 * Keyed by the words the backend fails with; a word that isn't here gets the sentence for a lost
 * connection from `useStep`.
 */
const SENTENCES: Sentences = {
  code: BAD_CODE,
  'no-email': 'Create your account first, from the banner at the top.',
  limited: "We've sent a lot of codes this minute. Wait a minute, then try again.",
};

type VerifyEmailProps = {
  /** Empty where it isn't known. */
  email: string;
  onClose: () => void;
  /** Called in place of `onClose` once the address is verified. */
  onVerified?: () => void;
};

/**
 * Without `onVerified`, success closes the dialog just as giving up does.
 */
export function VerifyEmail({ email, onClose, onVerified = onClose }: VerifyEmailProps) {
  const [code, setCode] = useState('');
  const [sent, setSent] = useState(false);
  const { busy, error, run } = useStep();

  async function send() {
    if (await run(() => verifyEmail(), SENTENCES)) setSent(true);
  }

  async function submit() {
    // Blanks that came along when the code was pasted would otherwise be sent as part of it.
    if (!(await run(() => verifyEmail(code.trim()), SENTENCES))) return;
    toast.success('Your email is verified. You have $2 of free starter credit for bots.');
    onVerified();
  }

  return (
    <VerifyEmailDialog
      email={email}
      code={code}
      sent={sent}
      busy={busy}
      error={error}
      onCodeChange={setCode}
      onSend={send}
      onSubmit={submit}
      onClose={onClose}
    />
  );
}
