/** What a guest or an account without an e-mail address is asked for, later on. */
import { type ReactNode, useRef } from 'react';
import {
  CodeInput,
  EmailInput,
  FormError,
  FormHint,
  PasswordInput,
  UsernameField,
} from '#storybook/src/components/app/account/account-fields.tsx';
import { AccountForm } from '#storybook/src/components/app/sign-in/account-form.tsx';
import { PASSWORD_HINT } from '#storybook/src/components/app/sign-in/enter-form.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  closeUnless,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { isMailedCode, isNewPassword, looksLikeEmail } from '#storybook/src/lib/account-texts.ts';

/**
 * What every dialog here needs from its caller. The dialogs built on AccountDialog take out their
 * own fields and spread the rest of this into it untouched.
 */
type Step = {
  /**
   * A request is under way: both buttons are disabled, and closeUnless is told so as well.
   */
  readonly busy: boolean;
  /**
   * An empty string stands for no error, and FormError then draws nothing.
   */
  readonly error: string;
  readonly onSubmit: () => void;
  readonly onClose: () => void;
};

type AccountDialogProps = Step & {
  readonly title: string;
  readonly description: string;
  /** What the main button says; without it, there is none. */
  readonly action?: string | undefined;
  /** What was typed will do. */
  readonly ready?: boolean | undefined;
  /**
   * Changes only the look of the main button; it asks for no further confirmation.
   */
  readonly destructive?: boolean | undefined;
  /** The quiet button; it closes the dialog unless it says otherwise. */
  readonly aside: { readonly label: string; readonly onClick?: () => void };
  readonly children: ReactNode;
};

/** It stays until its step is through, and keeps what was typed. */
export function AccountDialog({
  title,
  description,
  action,
  ready = false,
  destructive = false,
  aside,
  busy,
  error,
  onSubmit,
  onClose,
  children,
}: AccountDialogProps) {
  // The form and the main button share this one value, so they can't disagree on whether a submit
  // may go through. Since ready is false by default, a dialog that has an action but forgets to
  // pass ready can't be submitted. With ready true and busy true it is false again, which keeps a
  // second submit from starting during the first.
  const enabled = ready && !busy;
  // The dialog is open for as long as it is drawn, so the caller closes it by no longer drawing it
  // once onClose was called. In the footer, the quiet button has the action as its key because
  // autoFocus works only when an element is first put in: when the action goes from "Delete
  // account" to none, the button is made anew and takes the focus.
  return (
    <Dialog open onOpenChange={closeUnless(busy, onClose)}>
      <DialogContent initialFocus="input, button">
        <AccountForm ready={enabled} onSubmit={onSubmit}>
          <DialogHeader>
            <DialogTitle>{title}</DialogTitle>
            <DialogDescription>{description}</DialogDescription>
          </DialogHeader>
          <div className="flex flex-col gap-2.5">
            {children}
            <FormError>{error}</FormError>
          </div>
          <DialogFooter>
            <Button
              // Where it is all that is left to press, what had the focus is gone.
              key={action}
              autoFocus={!action}
              variant="ghost"
              disabled={busy}
              onClick={aside.onClick ?? onClose}
            >
              {aside.label}
            </Button>
            {action && (
              <Button
                type="submit"
                variant={destructive ? 'destructive' : 'default'}
                disabled={!enabled}
                focusableWhenDisabled={busy}
                data-pending={busy ? '' : undefined}
              >
                {action}
              </Button>
            )}
          </DialogFooter>
        </AccountForm>
      </DialogContent>
    </Dialog>
  );
}

/**
 * It has no onClick, so the quiet button falls back to onClose.
 */
const NOT_NOW = { label: 'Not now' };

type AddEmailDialogProps = Step & {
  readonly email: string;
  readonly onEmailChange: (email: string) => void;
};

/**
 * The button is enabled once the address looks like one. Anything that is found out after sending
 * comes back through error, while the typed text stays with the caller.
 */
export const AddEmailDialog = ({ email, onEmailChange, ...step }: AddEmailDialogProps) => (
  <AccountDialog
    {...step}
    title="Add your email"
    description="You'll sign in with it and your password. Your username stays as it is."
    action="Add email"
    ready={looksLikeEmail(email)}
    aside={NOT_NOW}
  >
    <EmailInput value={email} onValueChange={onEmailChange} />
  </AccountDialog>
);

/**
 * Builds on the props of the smaller dialog, since an account needs an address here as well.
 */
type ClaimDialogProps = AddEmailDialogProps & {
  readonly name: string;
  /** The account name that the typed one becomes. */
  readonly username: string;
  readonly password: string;
  readonly onNameChange: (name: string) => void;
  readonly onPasswordChange: (password: string) => void;
};

/**
 * All three fields have to do before the button is enabled. The typed name and the account name
 * are separate values: where nothing usable is left of what was typed, username is empty, the
 * button stays disabled, and UsernameField says which characters count.
 */
export const ClaimDialog = ({
  email,
  name,
  username,
  password,
  onEmailChange,
  onNameChange,
  onPasswordChange,
  ...step
}: ClaimDialogProps) => (
  <AccountDialog
    {...step}
    title="Create your account"
    description="Your servers, chats and bots stay as they are."
    action="Create account"
    ready={looksLikeEmail(email) && !!username && isNewPassword(password)}
    aside={NOT_NOW}
  >
    <EmailInput value={email} onValueChange={onEmailChange} />
    <UsernameField value={name} username={username} onValueChange={onNameChange} />
    <PasswordInput
      autoComplete="new-password"
      value={password}
      onValueChange={onPasswordChange}
      hint={PASSWORD_HINT}
    />
  </AccountDialog>
);

type VerifyEmailDialogProps = Step & {
  /** Empty where it isn't known here. */
  readonly email: string;
  readonly code: string;
  /** A code was mailed. */
  readonly sent: boolean;
  /**
   * Gets the text as typed; whether it can be a code is judged at each drawing by isMailedCode.
   */
  readonly onCodeChange: (code: string) => void;
  readonly onSend: () => void;
};

/**
 * Here the quiet button mails a code and doesn't close the dialog, so closing is left to the
 * dialog's own ways through onClose. The main button depends on the code alone, not on sent, so a
 * code that was mailed earlier can be typed without asking for another.
 */
export function VerifyEmailDialog({
  email,
  code,
  sent,
  onCodeChange,
  onSend,
  ...step
}: VerifyEmailDialogProps) {
  // Leads to the code field, so that the focus can be moved there when a code is asked for.
  const field = useRef<HTMLInputElement>(null);
  return (
    <AccountDialog
      {...step}
      title="Verify your email"
      description="Verify your email to get $2 of free starter credit for bots."
      action="Verify"
      ready={isMailedCode(code)}
      aside={{
        label: sent ? 'Send a new code' : 'Send code',
        onClick() {
          // There it goes on, and the button can't keep the focus while it is busy.
          field.current?.focus();
          onSend();
        },
      }}
    >
      <FormHint role="status">
        {sent
          ? `We sent a code to ${email || 'your email'}. It works for 10 minutes.`
          : `We'll email a code to ${email || 'your email'}.`}
      </FormHint>
      <CodeInput ref={field} name="verify-code" value={code} onValueChange={onCodeChange} />
    </AccountDialog>
  );
}
