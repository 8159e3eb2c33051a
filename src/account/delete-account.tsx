import { useEffect, useEffectEvent, useState } from 'react';
import { forgetEmail, lastEmail, rememberEmail } from '#src/account/last-email.ts';
import { type DeletionCheck, DeletionError } from '#src/lib/backend/account-calls.ts';
import { OFFLINE } from '#src/lib/backend/failures.ts';
import { deleteAccount, reauth, signOut } from '#src/lib/backend/link.ts';
import { usePlace } from '#src/workspace/place.ts';
import { DeleteAccountDialog } from '#storybook/src/components/app/account/delete-account-dialog.tsx';

/** First finds out how the person shows that it is them, and which servers they have to hand on. */
export function DeleteAccount({ onClose }: { onClose: () => void }) {
  const [check, setCheck] = useState<DeletionCheck>();
  const isGuest = usePlace(({ me }) => !!me?.isGuest);
  const [confirm, setConfirm] = useState('');
  const [password, setPassword] = useState('');
  const [code, setCode] = useState('');
  const [sent, setSent] = useState(false);
  const [busy, setBusy] = useState(true);
  const [error, setError] = useState('');

  async function run(step: () => Promise<void>) {
    setBusy(true);
    setError('');
    try {
      await step();
    } catch (failure) {
      const refusal = failure instanceof DeletionError ? failure : undefined;
      setError(refusal?.message ?? OFFLINE);
      const owned = refusal?.servers;
      if (owned) setCheck((known) => known && { ...known, servers: owned });
    }
    setBusy(false);
  }

  const ask = () =>
    run(async () => {
      const answer = await deleteAccount({ check: true });
      if (!answer) throw new Error('The check has no answer');
      setCheck(answer);
    });
  const begin = useEffectEvent(ask);
  useEffect(() => void begin(), []);

  async function remove() {
    // The next person here isn't them. An answer that is lost leaves it so.
    const email = lastEmail();
    forgetEmail();
    try {
      await deleteAccount({
        confirm,
        ...(password && { password }),
        ...(code.trim() && { code: code.trim() }),
      });
    } catch (failure) {
      if (failure instanceof DeletionError) rememberEmail(email);
      throw failure;
    }
    // The account is gone in any case; whoever can't be told so hears it from the backend.
    await signOut().catch(reauth);
  }

  return (
    <DeleteAccountDialog
      // Most have a password, and may begin with it at once.
      proof={check?.proof ?? (isGuest ? 'none' : 'password')}
      checked={!!check}
      onCheckAgain={!check && !busy ? ask : undefined}
      owned={check?.servers.map(({ name }) => name)}
      confirm={confirm}
      password={password}
      code={code}
      sent={sent}
      // Until it is known what to ask for, nothing is under way that closing could harm.
      busy={busy && !!check}
      error={error}
      onConfirmChange={setConfirm}
      onPasswordChange={setPassword}
      onCodeChange={setCode}
      onSendCode={() =>
        run(async () => {
          await deleteAccount({ send: true });
          setSent(true);
        })
      }
      onSubmit={() => run(remove)}
      onClose={onClose}
    />
  );
}
