/*
 * Collects an email, a name and a password and sends them as one claim. Success is passed on
 * through onClaimed, while a refusal leaves the dialog open with what was typed.
 */
import { useState } from 'react';
import { username } from '#common/username.ts';
import { rememberEmail } from '#src/account/last-email.ts';
import { NAME_TAKEN, NOT_AN_EMAIL, type Sentences, useStep } from '#src/account/use-step.ts';
import { claim } from '#src/lib/backend/link.ts';
import { ClaimDialog } from '#storybook/src/components/app/account/account-dialogs.tsx';

const SENTENCES: Sentences = {
  taken: NAME_TAKEN,
  'email-taken': 'That email already has an account.',
  'bad-email': NOT_AN_EMAIL,
  invalid: NOT_AN_EMAIL,
  'bad-name': 'Usernames need at least one letter or number.',
  short: 'That password is too short. Use 8 characters or more.',
};

type ClaimProps = { onClose: () => void; onClaimed: (email: string) => void };

/** Makes a guest's account one that they can come back to. */
export function Claim({ onClose, onClaimed }: ClaimProps) {
  const [email, setEmail] = useState('');
  const [name, setName] = useState('');
  const [password, setPassword] = useState('');
  const { busy, error, run } = useStep();

  async function submit() {
    // The name loses its outer spaces, but the password goes out exactly as typed, since a space
    // may belong to it.
    if (!(await run(() => claim(email, name.trim(), password), SENTENCES))) return;
    rememberEmail(email);
    // The dialog doesn't close itself after a success; what comes next is up to onClaimed.
    onClaimed(email.trim());
  }

  // The username is worked out from the name at every render, so the two can't drift apart.
  return (
    <ClaimDialog
      email={email}
      name={name}
      username={username(name)}
      password={password}
      busy={busy}
      error={error}
      onEmailChange={setEmail}
      onNameChange={setName}
      onPasswordChange={setPassword}
      onSubmit={submit}
      onClose={onClose}
    />
  );
}
