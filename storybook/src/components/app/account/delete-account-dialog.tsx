/*
 * Asks for a proof of identity and a typed word before an account is deleted, drawing each of its
 * stages through AccountDialog. A check that couldn't be made comes first and offers only another
 * try; servers that are still owned come next and leave nothing to submit; only then does the real
 * confirmation show. Everything typed is held by the caller and comes in through props, and the
 * deleting itself is left to onSubmit.
 */
import { useRef } from 'react';
import { AccountDialog } from '#storybook/src/components/app/account/account-dialogs.tsx';
import {
  CodeInput,
  FormHint,
  PasswordInput,
} from '#storybook/src/components/app/account/account-fields.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { isMailedCode } from '#storybook/src/lib/account-texts.ts';

/**
 * What was typed is trimmed and put in capitals before it is compared, so " delete " passes, too.
 * The label and placeholder of the field spell the word out themselves and have to change along
 * with it.
 */
const DELETE_WORD = 'DELETE';

type DeleteAccountDialogProps = {
  /** What shows that it is the person; guests have nothing to show. */
  readonly proof: 'password' | 'code' | 'none';
  /** The proof is no mere guess any more. */
  readonly checked: boolean;
  /** It couldn't be found out. */
  readonly onCheckAgain?: (() => void) | undefined;
  /** The names of the servers that have to be handed on first. */
  readonly owned?: readonly string[] | undefined;
  /**
   * The text just as it was typed; it is compared only when the dialog is drawn.
   */
  readonly confirm: string;
  readonly password: string;
  readonly code: string;
  /** A code was mailed. */
  readonly sent: boolean;
  readonly busy: boolean;
  readonly error: string;
  readonly onConfirmChange: (word: string) => void;
  readonly onPasswordChange: (password: string) => void;
  readonly onCodeChange: (code: string) => void;
  readonly onSendCode: () => void;
  readonly onSubmit: () => void;
  readonly onClose: () => void;
};

export function DeleteAccountDialog(props: DeleteAccountDialogProps) {
  const { proof, owned = [], onCheckAgain, busy, error, onSubmit, onClose } = props;
  // Shared by all three stages. The quiet button has no onClick, so "Cancel" closes the dialog in
  // each of them.
  const texts = {
    title: 'Delete your account',
    description: "This can't be undone.",
    aside: { label: 'Cancel' },
    busy,
    error,
    onClose,
  };
  // Comes before the look at owned servers. Nothing has to be typed, so ready is simply true and
  // only busy holds the button back.
  if (onCheckAgain) {
    return (
      <AccountDialog {...texts} action="Try again" ready onSubmit={onCheckAgain}>
        {null}
      </AccountDialog>
    );
  }
  // Without an action there is no main button, and "Cancel" gets the focus. A submit handler is
  // still required by the type, so closing stands in for it. A missing list counts as empty and
  // goes on to the confirmation.
  if (owned.length) {
    return (
      <AccountDialog {...texts} onSubmit={onClose}>
        <p className="wrap-anywhere">
          You own {owned.length === 1 ? 'a server' : `${owned.length} servers`}: {owned.join(', ')}.
        </p>
        <FormHint>
          Hand each one to a member from its settings, under Overview, or delete it. Then come back
          here.
        </FormHint>
      </AccountDialog>
    );
  }

  // One entry for each kind of proof, of which only the asked one counts. A password merely has to
  // be there, as the dialog can't tell whether it is right. With proof "code", a well-formed code
  // and "delete" typed, the button is enabled, but only once checked is true.
  const proofs = { none: true, password: !!props.password, code: isMailedCode(props.code) };
  return (
    <AccountDialog
      {...texts}
      action="Delete account"
      destructive
      ready={props.checked && proofs[proof] && props.confirm.trim().toUpperCase() === DELETE_WORD}
      onSubmit={onSubmit}
    >
      <p className="text-pretty">
        What goes: your sign-in, profile, picture, bots you made (in every server), their routines,
        your settings and your paid plan.
      </p>
      <FormHint>
        What stays: your past messages, shown as "Deleted user", with the files in them.
      </FormHint>
      {proof === 'password' && (
        <PasswordInput
          // It may come later than the dialog.
          autoFocus
          autoComplete="current-password"
          value={props.password}
          onValueChange={props.onPasswordChange}
        />
      )}
      {proof === 'code' && <MailedCode {...props} />}
      <Input
        aria-label="Type DELETE to confirm"
        placeholder="Type DELETE to confirm"
        autoCapitalize="characters"
        autoComplete="off"
        spellCheck={false}
        value={props.confirm}
        onValueChange={props.onConfirmChange}
      />
    </AccountDialog>
  );
}

/** For accounts that have no password, since they sign in through somebody else. */
function MailedCode(props: DeleteAccountDialogProps) {
  const { sent, busy, code, confirm, onCodeChange, onSendCode } = props;
  const field = useRef<HTMLInputElement>(null);
  return (
    <>
      <FormHint role="status">
        {sent
          ? 'We emailed you a code. It works for 10 minutes.'
          : "We'll email you a code to make sure it's you."}
      </FormHint>
      <div className="flex gap-2">
        <CodeInput
          ref={field}
          // It comes late, and whoever types the word already goes on there.
          autoFocus={!confirm}
          name="delete-code"
          value={code}
          onValueChange={onCodeChange}
        />
        <Button
          variant="outline"
          disabled={busy}
          onClick={() => {
            // The focus has to move before the code is asked for: once busy is set, this button is
            // disabled and would lose it.
            field.current?.focus();
            onSendCode();
          }}
        >
          {sent ? 'Send again' : 'Send code'}
        </Button>
      </div>
    </>
  );
}
