/** The fields by which people sign in, and what stands below them. */
import { Eye, EyeOff } from 'lucide-react';
import { type ReactNode, type Ref, useState } from 'react';
import { Field, FieldDescription } from '#storybook/src/components/ui/field.tsx';
import type { FieldSize } from '#storybook/src/components/ui/field-look.ts';
import { Input } from '#storybook/src/components/ui/input.tsx';
import {
  InputGroup,
  InputGroupAddon,
  InputGroupButton,
  InputGroupInput,
} from '#storybook/src/components/ui/input-group.tsx';

/**
 * The fields hold no text of their own: value comes from the caller, and each change goes back
 * through onValueChange.
 */
type TextProps = {
  readonly ref?: Ref<HTMLInputElement>;
  readonly value: string;
  readonly onValueChange: (value: string) => void;
  readonly size?: FieldSize | undefined;
  readonly autoFocus?: boolean | undefined;
};

/**
 * The caller's props are spread first, so what is set below them wins.
 */
export const EmailInput = (props: TextProps) => (
  <Input
    {...props}
    type="email"
    name="email"
    aria-label="Email"
    placeholder="Email"
    autoComplete="email"
    maxLength={254}
    // An address reads from left to right in every language.
    dir="ltr"
  />
);

type PasswordProps = TextProps & {
  readonly label?: string | undefined;
  /** A new one isn't filled in from what is known. */
  readonly autoComplete: 'new-password' | 'current-password';
  readonly hint?: ReactNode;
};

/**
 * The label is both the accessible name and the placeholder. The size is taken out of the props
 * because the group around the input draws the box: "lg" becomes a class there and never reaches
 * the input.
 */
export function PasswordInput({
  label = 'Password',
  size = 'default',
  hint,
  ...props
}: PasswordProps) {
  // Kept in the field itself, so a password is hidden again whenever the field is put in anew.
  // Switching changes only the type of the same input, and the text, which the caller holds,
  // stays.
  const [shown, setShown] = useState(false);
  // Names what a press will do, not how things stand: while the password is readable, it says
  // "Hide password".
  const toggle = shown ? 'Hide password' : 'Show password';
  return (
    <Field>
      <InputGroup className={size === 'lg' ? 'min-h-9 px-3' : undefined}>
        <InputGroupInput
          {...props}
          type={shown ? 'text' : 'password'}
          name="password"
          aria-label={label}
          placeholder={label}
          maxLength={128}
          autoCapitalize="none"
          autoCorrect="off"
          spellCheck={false}
          dir="ltr"
          data-agent-secret=""
        />
        <InputGroupAddon align="inline-end">
          <InputGroupButton size="icon-xs" label={toggle} onClick={() => setShown(!shown)}>
            {shown ? <EyeOff /> : <Eye />}
          </InputGroupButton>
        </InputGroupAddon>
      </InputGroup>
      {hint && <FieldDescription>{hint}</FieldDescription>}
    </Field>
  );
}

type UsernameProps = TextProps & {
  /** The account name that the typed one becomes. */
  readonly username: string;
};

export const UsernameField = ({ username, ...props }: UsernameProps) => (
  <Field>
    <Input
      {...props}
      name="username"
      aria-label="Username"
      placeholder="Pick a username"
      autoComplete="username"
      spellCheck={false}
      maxLength={64}
    />
    {props.value && (
      <FieldDescription>
        {username
          ? `People see you as @${username}`
          : 'Usernames use the letters a to z, numbers, dots, dashes and underscores.'}
      </FieldDescription>
    )}
  </Field>
);

type CodeProps = TextProps & {
  readonly label?: string | undefined;
  /**
   * Has to be given, since codes serve different forms: one dialog uses "verify-code", another
   * "delete-code".
   */
  readonly name: string;
  readonly ref?: Ref<HTMLInputElement>;
};

/** For what was mailed, or made by whoever runs a server. */
export const CodeInput = ({ label = 'Code', ...props }: CodeProps) => (
  <Input
    {...props}
    aria-label={label}
    placeholder={label}
    autoComplete="one-time-code"
    autoCapitalize="none"
    autoCorrect="off"
    spellCheck={false}
    maxLength={40}
    dir="ltr"
    className="font-mono placeholder:font-sans"
  />
);

/**
 * Give the status role to a hint whose words change in place, such as from "We'll email" to "We
 * sent", so that screen readers tell of the change. Hints that stay the same go without it.
 */
type FormHintProps = { readonly role?: 'status'; readonly children: ReactNode };

export const FormHint = ({ role, children }: FormHintProps) => (
  <p
    role={role}
    className="wrap-anywhere in-data-dawn:text-caption text-pretty text-muted-foreground text-note"
  >
    {children}
  </p>
);

/** What went wrong; takes no room while nothing has. */
export const FormError = ({ children }: { children: string | undefined }) =>
  children ? (
    <p role="alert" className="wrap-anywhere text-pretty text-destructive text-note">
      {children}
    </p>
  ) : null;
