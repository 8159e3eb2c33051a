/*
 * Shows the account in use with a button to sign out, or says that nobody is signed in. `name`
 * decides between the two: without it the button and the hint below are left out, and the second
 * line points to the main window. Signing out is left to the parent, which reports back through
 * `busy` and `error`.
 */
import { FormError, FormHint } from '#storybook/src/components/app/account/account-fields.tsx';
import { MemberAvatar } from '#storybook/src/components/app/people/member-avatar.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

type AccountCardProps = {
  /** The account's name; nothing when nobody is signed in. */
  readonly name: string | undefined;
  readonly email: string | undefined;
  /** There is one, though it may not be known here. */
  readonly hasEmail?: boolean | undefined;
  /**
   * When it is undefined, a look is made up from `name`: `ada` gets the initials `AD`, and no name
   * gets `?`.
   */
  readonly member: MemberLook | undefined;
  /**
   * Disables the button and changes its words; `focusableWhenDisabled` lets it keep the keyboard
   * focus meanwhile.
   */
  readonly busy: boolean;
  readonly error: string;
  readonly onSignOut: () => void;
};

/** Who is signed in here, and the way out. */
export const AccountCard = ({
  name,
  email,
  hasEmail = !!email,
  member,
  busy,
  error,
  onSignOut,
}: AccountCardProps) => (
  <div className="flex flex-col gap-2">
    <SettingsSection>
      <div className="flex min-w-0 items-center gap-3.5">
        <MemberAvatar
          member={member ?? { name: name ?? '', initials: name?.slice(0, 2).toUpperCase() || '?' }}
          className="size-10"
        />
        <div className="flex min-w-0 flex-1 flex-col">
          <span dir="auto" className="truncate font-medium">
            {member?.name ?? name ?? 'Not signed in'}
          </span>
          <span className="wrap-anywhere text-muted-foreground text-note">
            {lineOf(name, email)}
          </span>
        </div>
        {name && (
          <Button
            size="sm"
            variant="outline"
            data-agent-confirm="Signs you out"
            disabled={busy}
            focusableWhenDisabled
            // Its words tell that it is under way, in place of a spinner.
            onClick={() => void onSignOut()}
          >
            {busy ? 'Signing out…' : 'Sign out'}
          </Button>
        )}
      </div>
    </SettingsSection>
    <FormError>{error}</FormError>
    {name && (
      <FormHint>
        {hasEmail
          ? 'Sign in with your email and password on any computer.'
          : 'Add an email from the bar at the top of the window so you can sign in again.'}
      </FormHint>
    )}
  </div>
);

function lineOf(name: string | undefined, email: string | undefined): string {
  // An empty name counts as signed out, just as it does for the button.
  if (!name) return 'Sign in from the main window.';
  return email ? `@${name} · ${email}` : `Signed in as @${name}`;
}
