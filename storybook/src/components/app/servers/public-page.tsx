/** Whether anybody may join a server, and what they see and accept before they do. */
import { useState } from 'react';
import type { ServerDetail, VisibilityChange } from '#backend/records/server.ts';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import { SettingAction } from '#storybook/src/components/app/settings/setting-action.tsx';
import { SettingRow } from '#storybook/src/components/app/settings/setting-row.tsx';
import { SettingText } from '#storybook/src/components/app/settings/setting-text.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import { useSavedText } from '#storybook/src/components/app/use-saved-text.ts';
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '#storybook/src/components/ui/alert-dialog.tsx';
import { Textarea } from '#storybook/src/components/ui/textarea.tsx';

const MAX_DESCRIPTION = 300;
const MAX_RULES = 2_000;

type Visibility = 'public' | 'private';

/**
 * The visibility comes from the parent and isn't copied into state here, so confirming moves
 * nothing on screen until the parent passes the new value.
 */
type ServerVisibilityProps = {
  readonly visibility: Visibility;
  /** What the switch would change; nothing when that can't be told. The button waits for it. */
  readonly onPreview: (to: Visibility) => Promise<VisibilityChange | undefined>;
  /**
   * Called only from the dialog's action button, with the direction that was previewed.
   */
  readonly onConfirm: (to: Visibility) => void;
};

/**
 * Switching takes two steps. The row's button runs ask, which fetches what would change, and the
 * dialog built from that answer calls onConfirm. The first press by itself switches nothing.
 */
export function ServerVisibility({ visibility, onPreview, onConfirm }: ServerVisibilityProps) {
  // The target is stored together with its preview, so the dialog goes on describing the change it
  // was opened for, even if the visibility prop flips while it is open. Asked on a public server,
  // it holds { to: 'private', change }.
  const [asked, setAsked] = useState<{ to: Visibility; change: VisibilityChange }>();
  // Kept apart from what was asked: closing flips only this, so the dialog's words stay in place
  // until a later preview replaces them.
  const [open, setOpen] = useState(false);
  const isPublic = visibility === 'public';
  const other = isPublic ? 'private' : 'public';

  // SettingAction gets the promise, so its button can wait for the preview. When there is no
  // preview, this stops before either state is set and the dialog stays shut: nobody can confirm a
  // change they weren't shown.
  async function ask() {
    const change = await onPreview(other);
    if (!change) return;
    // Filled before the dialog opens, so that it can't open on the words of an earlier preview.
    setAsked({ to: other, change });
    setOpen(true);
  }

  return (
    <SettingsSection title="Who can join">
      <SettingAction
        id="server-visibility"
        label={isPublic ? 'Public' : 'Private'}
        hint={
          isPublic
            ? 'Anyone with a verified email can join, no invite needed.'
            : 'People join with an invite.'
        }
        action={`Make ${other}`}
        onClick={ask}
      />
      {asked && (
        <AlertDialog open={open} onOpenChange={setOpen}>
          <AlertDialogContent>
            <AlertDialogHeader>
              <AlertDialogTitle>Make this server {asked.to}?</AlertDialogTitle>
              <AlertDialogDescription>
                {asked.to === 'public'
                  ? 'Anyone with a verified email can join. Messages, people, voice and projects stay hidden until they join.'
                  : 'People who joined stay. New people need an invite again.'}
              </AlertDialogDescription>
            </AlertDialogHeader>
            <div className="mt-3 grid gap-3">
              <ChangeList change={asked.change} />
              <p className="text-pretty text-muted-foreground">
                Permissions you gave to one person stay. An admin can turn any of these back on in
                Roles and permissions.
              </p>
            </div>
            <AlertDialogFooter>
              <AlertDialogCancel>Cancel</AlertDialogCancel>
              <AlertDialogAction
                data-agent-confirm={`Makes this server ${asked.to}`}
                onClick={() => onConfirm(asked.to)}
              >
                Make {asked.to}
              </AlertDialogAction>
            </AlertDialogFooter>
          </AlertDialogContent>
        </AlertDialog>
      )}
    </SettingsSection>
  );
}

/**
 * Turns a preview into sentences, members before moderators, and within a role what is lost before
 * what is gained. An entry 'can_send_files' in member.off would read "Members can't send files";
 * the same entry in moderator.on would read "Moderators can send files".
 */
export function ChangeList({ change }: { readonly change: VisibilityChange }) {
  const lines = (['member', 'moderator'] as const).flatMap((role) => {
    const who = role === 'member' ? 'Members' : 'Moderators';
    // Takes the verb first and returns a mapper, so one function serves both lists. Only a leading
    // can_ is cut, because the sentence brings its own verb; the underscores that remain become
    // spaces.
    const say = (can: string) => (permission: string) =>
      `${who} ${can} ${permission.replace(/^can_/, '').replaceAll('_', ' ')}`;
    return [...change[role].off.map(say("can't")), ...change[role].on.map(say('can'))];
  });
  // All four lists are empty. The dialog can still be confirmed, as the visibility itself changes.
  if (!lines.length) return <p>Nothing changes for members.</p>;
  // The sentence doubles as the key. Role and verb keep lines about the same permission apart, so
  // keys clash only if one list names a permission twice.
  return (
    <ul className="list-disc ps-5">
      {lines.map((line) => (
        <li key={line}>{line}</li>
      ))}
    </ul>
  );
}

type ServerListingProps = {
  readonly description: string;
  /**
   * 'listed' and 'asked' have rows of their own; any other value leads to the button for asking.
   */
  readonly listing: ServerDetail['listing'];
  /** The viewer owns the server. */
  readonly owner: boolean;
  readonly isPublic: boolean;
  /** The address of its page. */
  readonly link?: string | undefined;
  /** Tells whether it went through. */
  readonly onDescription: (text: string) => Promise<boolean>;
  /** The button waits for it. */
  readonly onAsk: () => unknown;
};

/**
 * The description can be edited while the server is private, so it can be ready before the switch.
 * The link row needs a public server and a link that isn't empty. The listing row needs a public
 * server and its owner, so others who open this page don't see where the listing stands.
 */
export const ServerListing = ({
  description,
  listing,
  owner,
  isPublic,
  link,
  onDescription,
  onAsk,
}: ServerListingProps) => (
  <SettingsSection
    title="Public page"
    description={
      isPublic
        ? "People who haven't joined see the name, picture, description, rules and rough counts. Never who's in it."
        : 'The description shows once the server is public.'
    }
  >
    <SettingText
      id="server-description"
      label="Description"
      hint="One or two lines about the server."
      max={MAX_DESCRIPTION}
      confirm="Changes what everybody reads about this server"
      value={description}
      onSave={onDescription}
    />
    {isPublic && link && <SettingRow anchor="server-page" label="Page link" hint={link} />}
    {isPublic && owner && <Listing listing={listing} onAsk={onAsk} />}
  </SettingsSection>
);

/**
 * One setting in three states. Each of them uses the same anchor, so whatever points at it finds
 * the row in any state. The first two have no button, which keeps an ask from being sent again
 * while it waits or after it was granted.
 */
function Listing({ listing, onAsk }: Pick<ServerListingProps, 'listing' | 'onAsk'>) {
  const anchor = 'server-listing';
  if (listing === 'listed') {
    return <SettingRow anchor={anchor} label="Listed" hint="The server shows in Find a server." />;
  }
  if (listing === 'asked') {
    return (
      <SettingRow
        anchor={anchor}
        label="Asked to be listed"
        hint="We read each ask by hand. It shows in Find a server once we approve it."
      />
    );
  }
  // The needs are told in the hint and not tested in this component: the button is offered
  // whatever has been filled in.
  return (
    <SettingAction
      id={anchor}
      label="Ask to be listed"
      hint="Needs a description, rules and a confirmed email. We approve each listing by hand."
      action="Ask"
      confirm="Asks Plenora to list this server"
      onClick={onAsk}
    />
  );
}

type ServerRulesProps = {
  readonly rules: string;
  /** Tells whether it went through. */
  readonly onSave: (text: string) => Promise<boolean>;
};

/**
 * Holds no state of its own: useSavedText takes the saved rules and onSave, and gives back the
 * props of the textarea and a notice. The notice is shown under the field and also marks it as
 * invalid, so both come and go together.
 */
export function ServerRules({ rules, onSave }: ServerRulesProps) {
  const { field, notice } = useSavedText({ id: 'server-rules', value: rules, onSave });
  return (
    <SettingsSection
      title="Rules"
      anchor="server-rules"
      description="People joining a public server read these and accept them first. Leave it empty for no rules."
    >
      <div>
        <Textarea
          {...field}
          aria-label="Rules"
          data-agent-confirm="Changes the rules of this server"
          rows={5}
          maxLength={MAX_RULES}
          aria-invalid={notice ? true : undefined}
          className="max-h-96 min-h-30 overflow-y-auto"
        />
        <FormError>{notice}</FormError>
      </div>
    </SettingsSection>
  );
}
