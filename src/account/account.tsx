/** Who is signed in on this machine, the way out, and the way out for good. */
import { useEffect, useState } from 'react';
import { DeleteAccount } from '#src/account/delete-account.tsx';
import { leaveAccount, NOT_SIGNED_OUT } from '#src/account/leave.ts';
import { LeaveGuest } from '#src/account/leave-guest.tsx';
import { toMember } from '#src/chat/lines/member-look.ts';
import { desktop } from '#src/desktop.tsx';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { usePlace } from '#src/workspace/place.ts';
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import { AccountCard } from '#storybook/src/components/app/settings/account-card.tsx';
import { SettingAction } from '#storybook/src/components/app/settings/setting-action.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';

/**
 * The shell's name goes before the page's own, which fills in until the shell has answered or
 * where there is none.
 */
function Account() {
  const me = usePlace((place) => place.me);
  const known = useKnownAccount(me?.name);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');

  async function signOut() {
    // The dialog calls leaveAccount itself and reports a failure as a toast, so busy and error
    // stay untouched for guests.
    if (me?.isGuest) return openDialog(LeaveGuest, { action: 'Sign out' });
    setBusy(true);
    setError('');
    // A failed sign-out arrives as false and not as a rejection, so the line after it still runs
    // and the card doesn't stay busy.
    if (!(await leaveAccount({ isGuest: false }))) setError(NOT_SIGNED_OUT);
    setBusy(false);
  }

  return (
    <div data-setting="account" className="flex flex-col gap-6.5">
      <AccountCard
        name={known?.name ?? me?.name}
        email={known?.email ?? undefined}
        hasEmail={me && !me.isGuest && !me.needsEmail}
        member={me && toMember(me)}
        busy={busy}
        error={error}
        onSignOut={signOut}
      />
      <SettingsSection>
        <SettingAction
          id="delete-account"
          label="Delete account"
          hint="Removes your sign-in, profile and bots. Past messages stay as Deleted user."
          action="Delete account"
          destructive
          onClick={() => openDialog(DeleteAccount)}
        />
      </SettingsSection>
    </div>
  );
}

type Known = { name: string | null; email: string | null };

/** What the shell knows, asked anew when a guest becomes somebody. */
function useKnownAccount(name: string | undefined) {
  // Undefined until the shell has answered, so whoever uses it needs a fallback.
  const [known, setKnown] = useState<Known>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: another name is another account
  useEffect(() => {
    // Each run of the effect has its own flag. If the name changes from A to B while the question
    // for A is out, the cleanup clears A's flag, and its late answer can't replace B's.
    let wanted = true;
    // Without a shell the optional chain ends here, then included, and nothing is asked.
    desktop()
      ?.account.me()
      .then(
        (account) => {
          if (wanted && account) setKnown(account);
        },
        // What the page itself knows will do.
        () => {},
      );
    return () => {
      wanted = false;
    };
  }, [name]);
  return known;
}

/**
 * Each anchor repeats a name used in Account, 'account' as data-setting and 'delete-account' as
 * the action's id, so they have to change together.
 */
export const account: Section = {
  page: 'profile',
  View: Account,
  rows: [
    { anchor: 'account', label: 'Sign out', keywords: 'email log out account' },
    {
      anchor: 'delete-account',
      label: 'Delete account',
      keywords: 'remove close account privacy',
    },
  ],
};
