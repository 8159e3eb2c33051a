/*
 * A text field for invite links and codes that marks itself invalid when its text holds no code,
 * or when the caller says the invite is dead.
 */
import type { InputProps } from '#storybook/src/components/ui/input.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { inviteCode } from '#storybook/src/lib/invite-code.ts';

type InviteInputProps = Omit<InputProps, 'value'> & {
  readonly value: string;
  /** The invite that was typed doesn't work. */
  readonly invalid?: boolean | undefined;
};

/**
 * Exported so that a form can show it beside the field, which itself only sets aria-invalid.
 */
export const NO_INVITE = "That doesn't look like an invite link or code.";

/** Whether something stands there that can't be an invite. */
export const isNoInvite = (text: string) => !!text.trim() && !inviteCode(text);

/**
 * The spread stands before dir, value, aria-invalid and className, so callers can change the label
 * but not those four.
 */
export const InviteInput = ({ value, invalid = false, ...props }: InviteInputProps) => (
  <Input
    aria-label="Invite link or code"
    autoComplete="off"
    autoCapitalize="none"
    spellCheck={false}
    {...props}
    dir="ltr"
    value={value}
    aria-invalid={invalid || isNoInvite(value) || undefined}
    className="font-mono text-note placeholder:font-sans"
  />
);
