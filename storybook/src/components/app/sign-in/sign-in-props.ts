import type { InvitePreview } from '#storybook/src/components/app/servers/invite-card.tsx';

export type SignInProvider = 'google' | 'microsoft' | 'discord';

export type SignInFormProps = {
  /** The server that the person was invited to. */
  readonly invite?: InvitePreview | null | undefined;
  readonly email: string;
  readonly name: string;
  /** The account name that the typed one becomes. */
  readonly username: string;
  readonly password: string;
  /** Makes an account instead of signing in to one. */
  readonly create?: boolean | undefined;
  readonly busy: boolean;
  readonly error: string;
  readonly onEmailChange: (email: string) => void;
  readonly onNameChange: (name: string) => void;
  readonly onPasswordChange: (password: string) => void;
  readonly onCreateChange: (create: boolean) => void;
  readonly onSubmit: () => void;
  /** Mails a code for a new password; tells whether it went out. */
  readonly onSendCode?: (() => Promise<boolean>) | undefined;
  readonly onReset?: ((code: string, password: string) => unknown) | undefined;
  readonly onProvider?: ((provider: SignInProvider) => void) | undefined;
};
