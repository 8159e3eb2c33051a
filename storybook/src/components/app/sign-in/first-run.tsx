/*
 * Offers somebody without a server two ways on: starting their own, or joining one with an invite.
 * The invite text is kept here, while what is under way and what went wrong come from the caller.
 * Pasting and pressing Enter both lead through `join`, which hands over a code when it finds one
 * and nothing is running. The note below the field then shows one message at a time: the last
 * error first, then a complaint about the text, then progress, then the instructions.
 */
import { Sparkles } from 'lucide-react';
import { useId, useState } from 'react';
import { BotAvatar } from '#storybook/src/components/app/people/bot-avatar.tsx';
import {
  InviteInput,
  isNoInvite,
  NO_INVITE,
} from '#storybook/src/components/app/servers/invite-input.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Label } from '#storybook/src/components/ui/label.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { inviteCode } from '#storybook/src/lib/invite-code.ts';

type FirstRunProps = {
  /** Empty where it isn't known. */
  readonly name: string;
  /** What is under way: a server of their own, or joining one. */
  readonly busy: 'start' | 'join' | undefined;
  /** Why the last invite didn't work. */
  readonly error: string | undefined;
  /**
   * Called without arguments. The caller reports progress back by setting `busy` to `'start'`,
   * which changes the button's text and icon.
   */
  readonly onStart: () => void;
  /**
   * Gets the code that `inviteCode` found, not the text as it was pasted.
   */
  readonly onJoin: (code: string) => void;
};

/** For whoever belongs to no server: everything here happens in one. */
export function FirstRun({ name, busy, error, onStart, onJoin }: FirstRunProps) {
  // Stays as typed after a failed try, so that it can be corrected and sent again with Enter.
  const [invite, setInvite] = useState('');
  // The first ties the label to the input, the second ties the note to it as its description.
  // Generated ids keep two of these on a page apart.
  const [field, note] = [useId(), useId()];
  // Affects the colour and words of the note. Whether a join goes ahead is decided in `join`.
  const wrong = isNoInvite(invite);

  // Takes the text as an argument because a paste event comes before the field changes: `invite`
  // would still hold the old text then. On a paste, just the clipboard's text is looked at, not
  // what it is inserted into.
  function join(text: string) {
    const code = inviteCode(text);
    // Text without a code is passed over quietly. So is a try during `'start'` as well as during
    // `'join'`, as the field still takes a paste while a server is being set up.
    if (code && !busy) onJoin(code);
  }

  return (
    <div className="flex min-h-0 flex-1 overflow-y-auto p-6">
      <div className="m-auto flex w-full max-w-sm flex-col items-center text-center">
        <BotAvatar seed="home" live={busy === 'start'} className="mb-4 size-16" />
        <h1 className="wrap-anywhere text-balance font-semibold text-welcome">
          {name ? `Welcome, ${name}` : 'Welcome to Plenora'}
        </h1>
        <p className="mt-1.5 text-balance text-muted-foreground text-read">
          Plenora happens in a server, where your friends and bots meet.
        </p>
        <Button
          size="lg"
          autoFocus
          disabled={!!busy}
          focusableWhenDisabled
          onClick={() => onStart()}
          className="mt-6 w-full"
        >
          {busy === 'start' ? <QuietSpinner /> : <Sparkles />}
          {busy === 'start' ? 'Setting up your server' : 'Start my server'}
        </Button>
        <p className="wrap-anywhere mt-2 text-pretty text-muted-foreground text-note">
          {name && `It's called ${name}'s server. `}You can rename it later.
        </p>
        <div className="mt-8 flex w-full flex-col gap-1.5 border-t pt-6 text-start">
          <Label htmlFor={field}>Got an invite? Paste it here</Label>
          <div className="relative">
            <InviteInput
              id={field}
              aria-label={undefined}
              aria-describedby={note}
              invalid={!!error}
              // Disabled, it would lose the focus, which the next try needs.
              readOnly={busy === 'join'}
              value={invite}
              onValueChange={setInvite}
              onPaste={({ clipboardData }) => join(clipboardData.getData('text'))}
              onKeyDown={({ key, nativeEvent }) => {
                // There is no form around the field, so Enter is handled by hand. While an input
                // method is composing, Enter confirms the characters and must not join yet.
                if (key === 'Enter' && !nativeEvent.isComposing) join(invite);
              }}
            />
            {busy === 'join' && (
              <span className="absolute end-2.5 top-2">
                <QuietSpinner />
              </span>
            )}
          </div>
          <p
            id={note}
            role={error ? 'alert' : 'status'}
            className={cn(
              'wrap-anywhere text-pretty text-note',
              error || wrong ? 'text-warning' : 'text-muted-foreground',
            )}
          >
            {error ||
              (wrong && NO_INVITE) ||
              (busy === 'join' && 'Joining…') ||
              'A link or a code both work. It joins as soon as you paste.'}
          </p>
        </div>
      </div>
    </div>
  );
}
