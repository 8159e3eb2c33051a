/*
 * Sends the typed address to the backend and, only once that has worked, remembers it for the next
 * sign-in and closes the dialog.
 */
import { useState } from 'react';
import { rememberEmail } from '#src/account/last-email.ts';
import { NOT_AN_EMAIL, type Sentences, useStep } from '#src/account/use-step.ts';
import { addEmail } from '#src/lib/backend/link.ts';
import { AddEmailDialog } from '#storybook/src/components/app/account/account-dialogs.tsx';

const SENTENCES: Sentences = {
  'email-taken': 'That email already has an account.',
  invalid: NOT_AN_EMAIL,
};

/** For accounts that still sign in with a name alone. */
export function AddEmail({ onClose }: { onClose: () => void }) {
  const [email, setEmail] = useState('');
  const { busy, error, run } = useStep();

  async function submit() {
    // After a failure the dialog stays open with the address still in it, and nothing is
    // remembered.
    if (!(await run(() => addEmail(email), SENTENCES))) return;
    rememberEmail(email);
    onClose();
  }

  return (
    <AddEmailDialog
      email={email}
      busy={busy}
      error={error}
      onEmailChange={setEmail}
      onSubmit={submit}
      onClose={onClose}
    />
  );
}
