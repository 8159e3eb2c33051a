/*
 * Takes up to two addresses, checks them and hands them to `onInvite` in one call. What was typed
 * stays in state, while the trimmed, non-empty addresses are derived anew on each render and serve
 * both the check and the sending. Success leaves a count and empties the fields; typing again
 * clears the earlier error and result.
 */
import { Check } from 'lucide-react';
import { useId, useState } from 'react';
import { EMAIL } from '#common/limits.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';
import { useRun } from '#storybook/src/hooks/use-run.ts';

type Invited = {
  /**
   * With 0 the form says "Nothing new to send.", and a `skipped` above 0 adds its own sentence
   * after that.
   */
  readonly sent: number;
  /** Those who had it already, or can't be reached. */
  readonly skipped: number;
};

/**
 * Receives at least one address, each trimmed and matched against `EMAIL`.
 */
export type InviteByMail = (addresses: string[]) => Promise<Invited>;

type ShareWithFriendsProps = {
  /** The bot's. */
  readonly name: string;
  /** Rejects with what to say. */
  readonly onInvite: InviteByMail;
};

const people = (count: number) => (count === 1 ? '1 person' : `${count} people`);

/** Passes a bot on to a couple of friends by mail. */
export function ShareWithFriends({ name, onInvite }: ShareWithFriendsProps) {
  // The length of this array sets the number of fields. It stays two, which is what lets the index
  // be their key.
  const [addresses, setAddresses] = useState(['', '']);
  const { busy, error, setError, run } = useRun("Couldn't send the invitations. Try again.");
  const [done, setDone] = useState<Invited>();
  const errorId = useId();
  const filled = addresses.map((address) => address.trim()).filter(Boolean);

  function send() {
    // Stops at the first address that fails, so one is reported at a time and nothing is sent, not
    // even to a good one.
    const odd = filled.find((address) => !EMAIL.test(address));
    // The message has to begin with the address and a space, because `aria-invalid` finds the
    // field to mark by that prefix. For "bob" the error starts with "bob ", which marks that field
    // and leaves an empty one alone.
    if (odd) return setError(`${odd} doesn't look like an email.`);
    void run(async () => {
      // If this rejects, the lines after it don't run, and the addresses stay in their fields for
      // another try.
      setDone(await onInvite(filled));
      setAddresses(['', '']);
    });
  }

  return (
    <form
      noValidate
      aria-label={`Share ${name} with friends`}
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load a page.
        event.preventDefault();
        // Guards the submit itself too, apart from the disabled button, so `onInvite` never gets
        // an empty list.
        if (filled.length) send();
      }}
      className="flex min-w-0 flex-col gap-2"
    >
      {addresses.map((address, index) => (
        <Input
          // biome-ignore lint/suspicious/noArrayIndexKey: there are always two
          key={index}
          type="email"
          inputMode="email"
          autoComplete="off"
          spellCheck={false}
          aria-label={`Friend's email ${index + 1}`}
          aria-describedby={error ? errorId : undefined}
          aria-invalid={error !== '' && error.startsWith(`${address.trim()} `)}
          placeholder="friend@example.com"
          disabled={busy}
          value={address}
          onValueChange={(next) => {
            // `with` returns a changed copy, so the array held in state isn't mutated.
            setAddresses(addresses.with(index, next));
            setError('');
            setDone(undefined);
          }}
        />
      ))}
      {error && (
        <p id={errorId} role="alert" className="wrap-anywhere text-destructive text-note">
          {error}
        </p>
      )}
      <p role="status" className="wrap-anywhere flex gap-1.5 text-note empty:hidden">
        {done && (
          <>
            <Check className="mt-px text-success" />
            <span className="min-w-0">
              {done.sent ? `Sent to ${people(done.sent)}.` : 'Nothing new to send.'}
              {done.skipped > 0 &&
                ` ${people(done.skipped)} had this invitation already or couldn't be reached.`}
            </span>
          </>
        )}
      </p>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
        <p className="wrap-anywhere min-w-40 flex-1 text-pretty text-muted-foreground text-note">
          One email each, with the bot's link. No account details are shared.
        </p>
        <Button
          type="submit"
          data-agent-confirm={`Emails ${name}'s link to others`}
          disabled={busy || !filled.length}
        >
          {busy && <QuietSpinner />}
          {busy ? 'Sending…' : 'Send'}
        </Button>
      </div>
    </form>
  );
}
