/*
 * Draws signing in and making an account as one form, with `create` choosing the fields, the
 * wording and what counts as ready. The typed values belong to the caller: they come in as props
 * and go back through the change handlers, so they survive a switch between the two. Held here are
 * just whether the forgotten-password part is open and whether an email was there at the start.
 * Readiness is worked out anew on each render and gates both Enter and the button, while providers
 * and password resets leave through callbacks of their own.
 */
import { useRef, useState } from 'react';
import {
  EmailInput,
  FormError,
  FormHint,
  PasswordInput,
  UsernameField,
} from '#storybook/src/components/app/account/account-fields.tsx';
import {
  AccountForm,
  LinkButton,
  Submit,
} from '#storybook/src/components/app/sign-in/account-form.tsx';
import type {
  SignInFormProps,
  SignInProvider,
} from '#storybook/src/components/app/sign-in/sign-in-props.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Reveal } from '#storybook/src/components/ui/reveal.tsx';
import { Separator } from '#storybook/src/components/ui/separator.tsx';
import { isNewPassword, looksLikeEmail } from '#storybook/src/lib/account-texts.ts';

/**
 * Shown while an account is being made. When signing in, the field's `hint` is `false` instead.
 */
export const PASSWORD_HINT = '8 characters or more. If you forget it, we can email you a code.';

/**
 * The buttons stand in this order. The first of each pair is what `onProvider` receives, the
 * second completes "Continue with".
 */
const PROVIDERS: readonly (readonly [SignInProvider, string])[] = [
  ['google', 'Google'],
  ['microsoft', 'Microsoft'],
  ['discord', 'Discord'],
];

type EnterFormProps = SignInFormProps & {
  /**
   * Required here, though optional in `SignInFormProps`: `SignInForm` fills in `false`.
   */
  readonly create: boolean;
  /** The person was sent to their browser. */
  readonly inBrowser?: boolean;
  /** With a code that was just mailed, or one that the person has. */
  readonly onStartReset: (mailed: boolean) => void;
};

/** Signs in, or makes an account. */
export function EnterForm(props: EnterFormProps) {
  const { invite, email, name, username, password, create, busy, error } = props;
  const { inBrowser = false, onCreateChange, onProvider, onSubmit } = props;
  const [forgot, setForgot] = useState(false);
  // Taken from the first render and kept, as there is no setter. Starting with no email gives
  // `false`, so the email field asks for the focus, and the password field doesn't begin to ask
  // for it once an email has been typed.
  const [begunWithEmail] = useState(!!email);
  const emailField = useRef<HTMLInputElement>(null);
  // Signing in takes whatever password isn't empty; the rule for new ones applies when an account
  // is made. There, `username` counts rather than `name`: a typed name that turns into an empty
  // account name keeps the form from being ready.
  const typed = create ? !!username && isNewPassword(password) : !!password;
  // Being busy makes the form unready, so a second Enter while a request runs sends nothing.
  const ready = !busy && looksLikeEmail(email) && typed;
  const action = create ? 'Create account' : 'Sign in';

  return (
    <AccountForm ready={ready} onSubmit={onSubmit} className="flex flex-col">
      <div className="flex flex-col gap-2.5">
        <EmailInput
          ref={emailField}
          size="lg"
          autoFocus={!begunWithEmail}
          value={email}
          onValueChange={props.onEmailChange}
        />
        <Reveal show={create}>
          <UsernameField
            size="lg"
            // It comes when it is asked for, and is the first that is still empty.
            autoFocus={!!email}
            value={name}
            username={username}
            onValueChange={props.onNameChange}
          />
        </Reveal>
        <PasswordInput
          size="lg"
          autoFocus={begunWithEmail}
          autoComplete={create ? 'new-password' : 'current-password'}
          value={password}
          onValueChange={props.onPasswordChange}
          hint={create && PASSWORD_HINT}
        />
        <FormError>{error}</FormError>
        <Submit ready={ready} busy={busy}>
          {invite ? `${action} and join` : action}
        </Submit>
      </div>
      {onProvider && (
        <>
          <Separator className="my-4.5" />
          <div className="flex flex-col gap-2.5">
            {PROVIDERS.map(([provider, label]) => (
              <Button
                key={provider}
                size="lg"
                variant="outline"
                disabled={busy}
                onClick={() => onProvider(provider)}
              >
                Continue with {label}
              </Button>
            ))}
            <Reveal show={inBrowser} role="status">
              <FormHint>Finish in your browser. Plenora signs you in when you're done.</FormHint>
            </Reveal>
          </div>
        </>
      )}
      <div className="mt-3.5 mb-0.5 flex flex-wrap justify-between gap-x-4 gap-y-1">
        {!create && (
          <LinkButton disabled={busy} expanded={forgot} onClick={() => setForgot(!forgot)}>
            Forgot password?
          </LinkButton>
        )}
        <LinkButton
          disabled={busy}
          onClick={() => {
            // Making an account hides that part anyway, but left set it would be open again on the
            // way back to signing in.
            setForgot(false);
            onCreateChange(!create);
            // With an email already there, the username field takes the focus as it appears.
            // Without one, the email comes first.
            if (!email) emailField.current?.focus();
          }}
        >
          {create ? 'I already have an account' : 'Create an account'}
        </LinkButton>
      </div>
      <Reveal show={forgot && !create} role="status">
        <Forgot {...props} />
      </Reveal>
    </AccountForm>
  );
}

/**
 * What can be done about a forgotten password, depending on what the caller offers: mailing needs
 * `onSendCode`, entering a code needs `onReset`. The advice to ask an owner or admin shows either
 * way, so the part isn't empty when both are absent.
 */
function Forgot({ email, busy, onSendCode, onReset, onStartReset }: EnterFormProps) {
  const hasEmail = looksLikeEmail(email);
  return (
    <div className="flex flex-col items-start gap-1.5 pt-2.5">
      {onSendCode && (
        <>
          <FormHint>
            {hasEmail
              ? `We'll email a code to ${email.trim()}.`
              : "Type your email above, and we'll email you a code."}
          </FormHint>
          <LinkButton
            disabled={busy || !hasEmail}
            onClick={async () => {
              // Goes on to the reset step when the promise gives `true`; with `false` the person
              // stays here and can try again. The call takes no address, since the caller holds
              // the email.
              if (await onSendCode()) onStartReset(true);
            }}
          >
            Email me a code
          </LinkButton>
        </>
      )}
      <FormHint>
        The owner or an admin of your server can also make you a code from the member list.
      </FormHint>
      {onReset && <LinkButton onClick={() => onStartReset(false)}>I have a code</LinkButton>}
    </div>
  );
}
