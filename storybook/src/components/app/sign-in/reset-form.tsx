/*
 * Takes a reset code and a new password, and asks for an email too when the code is of the mailed
 * kind but wasn't requested just now. It holds no state: the code, email and password live with
 * the caller, and each keystroke goes back there. The same readiness governs the button and Enter,
 * and sending hands the code and password to `onReset`.
 */
import {
  CodeInput,
  EmailInput,
  FormError,
  FormHint,
  PasswordInput,
} from '#storybook/src/components/app/account/account-fields.tsx';
import {
  AccountForm,
  LinkButton,
  Submit,
} from '#storybook/src/components/app/sign-in/account-form.tsx';
import type { SignInFormProps } from '#storybook/src/components/app/sign-in/sign-in-props.ts';
import { Reveal } from '#storybook/src/components/ui/reveal.tsx';
import {
  isMailedCode,
  isNewPassword,
  isResetCode,
  looksLikeEmail,
} from '#storybook/src/lib/account-texts.ts';

/**
 * Email and password are the very values that the sign-in form edits, so an email typed there is
 * already filled in here.
 */
type ResetFormProps = Pick<
  SignInFormProps,
  'email' | 'password' | 'busy' | 'error' | 'onEmailChange' | 'onPasswordChange'
> & {
  /**
   * Kept by the caller, so it outlives this form when somebody goes back to sign in.
   */
  readonly code: string;
  readonly onCodeChange: (code: string) => void;
  /** The code was just mailed. */
  readonly mailed: boolean;
  /**
   * The email isn't passed along. The caller has it already, through `onEmailChange`.
   */
  readonly onReset: (code: string, password: string) => unknown;
  readonly onBack: () => void;
};

/** Sets a new password with a code. */
export function ResetForm({
  email,
  password,
  busy,
  error,
  onEmailChange,
  onPasswordChange,
  code,
  onCodeChange,
  mailed,
  onReset,
  onBack,
}: ResetFormProps) {
  // Such a code says nothing of whom it was mailed to.
  const needsEmail = !mailed && isMailedCode(code);
  // The email counts just when it is asked for. With `mailed` set, `needsEmail` is `false` and the
  // email isn't checked; with a mailed kind of code and `mailed` unset, an empty email holds the
  // form back even if code and password are fine.
  const ready =
    !busy && isResetCode(code) && isNewPassword(password) && (!needsEmail || looksLikeEmail(email));
  return (
    <AccountForm
      ready={ready}
      onSubmit={() => onReset(code, password)}
      className="flex flex-col gap-2.5"
    >
      {mailed && (
        <FormHint>
          If {email.trim()} has an account, a code is on its way. It works for 10 minutes.
        </FormHint>
      )}
      <CodeInput
        size="lg"
        name="reset-code"
        label="Reset code"
        autoFocus
        value={code}
        onValueChange={onCodeChange}
      />
      <Reveal show={needsEmail} className="flex flex-col gap-2.5">
        <FormHint>Which email did the code come to?</FormHint>
        <EmailInput size="lg" value={email} onValueChange={onEmailChange} />
      </Reveal>
      <PasswordInput
        size="lg"
        label="New password"
        autoComplete="new-password"
        value={password}
        onValueChange={onPasswordChange}
        hint="8 characters or more."
      />
      <FormError>{error}</FormError>
      <Submit ready={ready} busy={busy}>
        Set password and sign in
      </Submit>
      <div className="mt-1 mb-0.5 flex">
        <LinkButton disabled={busy} onClick={onBack}>
          Back to sign in
        </LinkButton>
      </div>
    </AccountForm>
  );
}
