import { useRef, useState } from 'react';
import { useRoute } from 'wouter';
import { username } from '#common/username.ts';
import { lastEmail, rememberEmail } from '#src/account/last-email.ts';
import {
  BAD_CODE,
  NAME_TAKEN,
  NOT_AN_EMAIL,
  type Sentences,
  useStep,
} from '#src/account/use-step.ts';
import { OFFLINE, wordOf } from '#src/lib/backend/failures.ts';
import {
  resetPassword,
  resetWithEmailCode,
  sendResetCode,
  signIn,
  signInWith,
} from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { joinAfterSignIn } from '#src/sign-in/next-screen.ts';
import { SignInForm } from '#storybook/src/components/app/sign-in/sign-in-form.tsx';
import { isMailedCode } from '#storybook/src/lib/account-texts.ts';

const SHORT = 'That password is too short.';

const SENTENCES: Sentences = {
  taken: NAME_TAKEN,
  'email-taken': 'That email already has an account. Sign in instead.',
  'bad-email': NOT_AN_EMAIL,
  wrong: "That email and password don't match.",
  short: SHORT,
  limited:
    'A lot of accounts or codes came from this network or device lately. Wait a while, then try again.',
};

const RESET_SENTENCES: Sentences = {
  short: SHORT,
  code: BAD_CODE,
  'has-email':
    'This account has an email, so that code no longer works. Ask for an emailed code instead.',
};

/** @param signIn the person asked for the form, so they have an account */
export function SignInScreen({ signIn: asked }: { signIn: boolean }) {
  const [email, setEmail] = useState(lastEmail);
  const [name, setName] = useState('');
  const [password, setPassword] = useState('');
  const [create, setCreate] = useState(() => !asked && !email);
  const { busy, error, setError, run } = useStep();
  const reset = useReset();

  const [, route] = useRoute('/invite/:code');
  const code = route?.code ?? '';
  const { data: invite } = useQuery('invites.preview', { code }, { enabled: !!code });
  const armJoin = () => joinAfterSignIn(invite ? code : undefined);

  return (
    <SignInForm
      invite={invite}
      email={email}
      name={name}
      username={username(name)}
      password={password}
      create={create}
      busy={busy}
      error={error}
      onEmailChange={setEmail}
      onNameChange={setName}
      onPasswordChange={setPassword}
      onCreateChange={(next) => {
        setError('');
        setCreate(next);
      }}
      onSubmit={() => {
        armJoin();
        void run(async () => {
          await signIn(email.trim(), password, create, create ? name.trim() : undefined);
          rememberEmail(email);
        }, SENTENCES);
      }}
      onSendCode={() => run(() => sendResetCode(email), SENTENCES)}
      onReset={(resetCode, next) => run(() => reset(email, resetCode, next), RESET_SENTENCES)}
      onProvider={(provider) => {
        armJoin();
        setError('');
        signInWith(provider).catch(() => setError(OFFLINE));
      }}
    />
  );
}

/**
 * Sets a new password and signs in with it.
 *
 * A code works once: when the password was set but the way in failed, the next try with the same
 * code and password only signs in.
 */
function useReset() {
  const last = useRef<{ wish: string; email: string }>(undefined);

  return async (email: string, code: string, password: string) => {
    const wish = JSON.stringify([code.trim(), password]);
    const earlier = last.current?.wish === wish ? last.current.email : undefined;

    if (!isMailedCode(code)) {
      const address = earlier ?? (await resetPassword(code, password));
      last.current = { wish, email: address };
      await signIn(address, password, false);
      rememberEmail(address);
      return;
    }

    last.current = { wish, email };
    try {
      await resetWithEmailCode(email, code, password);
    } catch (failure) {
      if (earlier === undefined || wordOf(failure) !== 'code') throw failure;
      await signIn(email, password, false).catch((next) => {
        // Nothing was set with that code.
        throw wordOf(next) === 'wrong' ? failure : next;
      });
    }
    rememberEmail(email);
  };
}
