/** What a server is called and looks like, and whose it is. */
import { useState } from 'react';
import { ChoiceMenu } from '#storybook/src/components/app/choice-menu.tsx';
import {
  SettingAction,
  SettingHold,
} from '#storybook/src/components/app/settings/setting-action.tsx';
import { SettingImage } from '#storybook/src/components/app/settings/setting-image.tsx';
import { SettingRow, STACKS } from '#storybook/src/components/app/settings/setting-row.tsx';
import { SettingText } from '#storybook/src/components/app/settings/setting-text.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { shortDate } from '#storybook/src/lib/format-time.ts';

/**
 * Handed to the name field as its `max`.
 */
const MAX_NAME = 100;

type TransferRowProps = {
  readonly candidates: readonly { readonly id: string; readonly name: string }[];
  /** Whom the server is offered to, and until when. */
  readonly offeredTo?: { readonly name: string; readonly until: number } | undefined;
  /**
   * Gets the id of a candidate who is still in the list at the time of the press.
   */
  readonly onOffer: (memberId: string) => unknown;
  readonly onWithdraw: () => unknown;
};

type ServerOverviewProps = {
  readonly serverName: string;
  /**
   * Only an owner gets the sections for ownership and deletion; the others see just the name and
   * the pictures.
   */
  readonly owner: boolean;
  readonly icon: string | null;
  readonly banner: string | null;
  /**
   * Required even when `owner` is false, though it is used only for owners.
   */
  readonly transfer: TransferRowProps;
  /** Tells whether it went through. */
  readonly onRename: (name: string) => Promise<boolean>;
  /** Without a file, the picture goes. */
  readonly onImage: (which: 'icon' | 'banner', file?: File) => unknown;
  /**
   * Called once the button has been held, not on a simple press. The hint promises another
   * question before anything is deleted, so whoever passes this has to ask it.
   */
  readonly onDelete: () => void;
};

/**
 * Keeps no state of its own. Both pictures share `onImage`, told apart by its first argument:
 * picking passes the file along, and removing leaves it out.
 */
export const ServerOverview = ({
  serverName,
  owner,
  icon,
  banner,
  transfer,
  onRename,
  onImage,
  onDelete,
}: ServerOverviewProps) => (
  <>
    <SettingsSection description="Changes show for everyone in the server.">
      <SettingText
        id="server-name"
        label="Server name"
        max={MAX_NAME}
        required
        confirm="Renames this server for everybody"
        value={serverName}
        onSave={onRename}
      />
      <SettingImage
        label="Server icon"
        hint="Shown on the server list. Square images look best."
        url={icon}
        onPick={(file) => onImage('icon', file)}
        onRemove={() => onImage('icon')}
      />
      <SettingImage
        label="Banner"
        hint="Shown over the channel list. Wide images look best."
        wide
        url={banner}
        onPick={(file) => onImage('banner', file)}
        onRemove={() => onImage('banner')}
      />
    </SettingsSection>
    {owner && (
      <>
        <SettingsSection title="Ownership">
          <TransferRow {...transfer} />
        </SettingsSection>
        <SettingsSection title="Delete">
          <SettingHold
            id="server-delete"
            label="Delete this server"
            hint="Its channels and messages are deleted for everyone. You're asked once more before it happens."
            action="Hold to delete"
            onHold={onDelete}
          />
        </SettingsSection>
      </>
    )}
  </>
);

/**
 * Shows one of two rows under the same `server-transfer` name: the open offer with a way to
 * withdraw it, or the menu for making one. The parent switches between them through `offeredTo`;
 * pressing Offer changes nothing here by itself.
 */
function TransferRow({ candidates, offeredTo, onOffer, onWithdraw }: TransferRowProps) {
  // Holds only an id, which is looked up among the candidates on each render. If `b` is chosen and
  // then drops out of the list, `next` is undefined, the menu falls back to its placeholder value
  // and Offer is disabled. The empty string stands for no choice yet.
  const [chosen, setChosen] = useState('');
  const people = candidates.map(({ id, name }) => ({ value: id, label: name }));
  // They may have left since.
  const next = candidates.find(({ id }) => id === chosen)?.id;
  // This return has to come after `useState`, since hooks must run in the same order on every
  // render. The choice also outlives the offer: after a withdrawal the same person is still
  // selected, provided they are still a candidate.
  if (offeredTo) {
    return (
      <SettingAction
        id="server-transfer"
        label={`Offered to ${offeredTo.name}`}
        hint={`They have until ${shortDate(offeredTo.until)} to say yes. Nothing changes until they do.`}
        action="Withdraw"
        confirm="Takes back the offer of this server"
        onClick={onWithdraw}
      />
    );
  }
  // With no candidates the menu is disabled and says so, and Offer stays disabled too because
  // `next` can't be found.
  return (
    <SettingRow
      anchor="server-transfer"
      label="Transfer ownership"
      hint="Hand this server to someone here. They say yes first, and you stay on as an admin. Their account pays for the server's bots after that."
      className={`flex-wrap *:first:min-w-56 ${STACKS}`}
    >
      <div className="flex items-center gap-2">
        <ChoiceMenu
          label="New owner"
          className="w-44"
          items={people}
          value={next ?? ''}
          onValueChange={setChosen}
          disabled={!people.length}
          placeholder={people.length ? 'Choose someone' : 'Nobody to pick'}
        />
        <Button
          variant="outline"
          disabled={!next}
          data-agent-confirm="Offers this server to somebody else"
          onClick={() => next && onOffer(next)}
        >
          Offer
        </Button>
      </div>
    </SettingRow>
  );
}
