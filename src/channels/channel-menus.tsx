/** What can be done to a channel, in the menu of its row and behind "…" in its header. */
import type { ComponentType } from 'react';
import type { ChannelRecord } from '#backend/records/channel.ts';
import {
  ChannelAccess,
  ChannelCategory,
  ChannelSlowMode,
  ChannelTopic,
  DeleteChannel,
  RenameChannel,
} from '#src/channels/dialogs/edit-channel.tsx';
import { ForumTags } from '#src/chat/panes/forum-dialogs.tsx';
import { NotifyItems } from '#src/inbox/notify-items.tsx';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { usePlace } from '#src/workspace/place.ts';
import { can, managesChannels, type OpenChannel } from '#src/workspace/place-store.ts';
import {
  DropdownMenuItem as Item,
  DropdownMenuSeparator as Separator,
} from '#storybook/src/components/ui/dropdown-menu.tsx';

export const ChannelNotifyItems = ({ channel }: { channel: ChannelRecord }) => (
  <NotifyItems id={channel._id} what="channel" parent={channel.server_id} />
);

/**
 * Items for the menu of a row. A voice channel has no header menu, so renaming and deleting are
 * offered here for it; for the other kinds these two are in `ManageOptions`.
 */
export function ManageItems({ channel }: { channel: ChannelRecord }) {
  // Two different rights count here. `opensAccess` is `can_manage_channels` alone, while
  // `managesChannels` is also met by `can_manage_server`, as the tests show.
  const manages = usePlace(managesChannels);
  const opensAccess = usePlace((place) => can(place, 'can_manage_channels'));
  // It is joined, not opened: nowhere else is there a menu for it.
  const isVoice = channel.type === 'voice';
  // Somebody with `can_manage_server` alone gets the items of a voice channel, without "Who can
  // see this", but none for a text channel, whose items they find in its header.
  if (!(isVoice ? manages : opensAccess)) return null;
  return (
    <>
      <Separator />
      {isVoice && <RenameItem channel={channel} />}
      {channel.type === 'text' && <TopicItem channel={channel} />}
      <RuleItems channel={channel} slows={!isVoice} opensAccess={opensAccess} />
      {isVoice && <DeleteItem channel={channel} />}
    </>
  );
}

/**
 * Items for the menu in the header. The dialogs and labels need the full record, which is looked
 * up by id in the open server, so a change of topic or slow mode shows in the labels at once.
 */
export function ManageOptions({ channel: open }: { channel: OpenChannel }) {
  const manages = usePlace(managesChannels);
  const opensAccess = usePlace((place) => can(place, 'can_manage_channels'));
  const channel = usePlace(({ server }) => server?.channels.find(({ _id }) => _id === open._id));
  // Outside a server, or once the channel has been deleted, there is no record and so nothing to
  // offer.
  if (!manages || !channel) return null;
  // Slow mode is left out for projects. The item for tags is for forums alone.
  return (
    <>
      <Separator />
      <RenameItem channel={channel} />
      <TopicItem channel={channel} />
      {channel.type === 'forum' && (
        <Opens dialog={ForumTags} channel={channel}>
          Edit tags
        </Opens>
      )}
      <RuleItems channel={channel} slows={!channel.bot_project} opensAccess={opensAccess} />
      <DeleteItem channel={channel} />
    </>
  );
}

const RenameItem = ({ channel }: { channel: ChannelRecord }) => (
  <Opens dialog={RenameChannel} channel={channel}>
    Rename channel
  </Opens>
);

/**
 * Brings its own separator, so it has to come last in a menu. Choosing it deletes nothing yet: it
 * opens a dialog, where the button has to be held.
 */
const DeleteItem = ({ channel }: { channel: ChannelRecord }) => (
  <>
    <Separator />
    <Item
      variant="destructive"
      data-agent-confirm="Deletes this channel and its messages"
      onSelect={() => openDialog(DeleteChannel, { channelId: channel._id })}
    >
      {channel.bot_project ? 'Delete project' : 'Delete channel'}
    </Item>
  </>
);

/**
 * An empty topic counts as none, so the label offers to add one.
 */
const TopicItem = ({ channel }: { channel: ChannelRecord }) => (
  <Opens dialog={ChannelTopic} channel={channel}>
    {channel.topic ? 'Edit topic' : 'Add a topic'}
  </Opens>
);

/**
 * The callers decide about `slows` and `opensAccess`, since the two menus have different rules.
 * Moving to a category has no switch: whoever gets these items at all may do it. With
 * `slow_seconds` at 0 the label is "Slow mode", with 10 it is "Change slow mode".
 */
type RuleItemsProps = { channel: ChannelRecord; slows: boolean; opensAccess: boolean };

/** Who writes how often, where it stands, and who sees it. */
const RuleItems = ({ channel, slows, opensAccess }: RuleItemsProps) => (
  <>
    {slows && (
      <Opens dialog={ChannelSlowMode} channel={channel}>
        {channel.slow_seconds ? 'Change slow mode' : 'Slow mode'}
      </Opens>
    )}
    <Opens dialog={ChannelCategory} channel={channel}>
      Move to category
    </Opens>
    {opensAccess && (
      <Opens dialog={ChannelAccess} channel={channel}>
        Who can see this
      </Opens>
    )}
  </>
);

/**
 * A dialog is given the id and not the record, so it has to find the channel itself and can follow
 * changes made while it is open. `onClose` isn't passed here; it is left to `openDialog`.
 */
type OpensProps = {
  dialog: ComponentType<{ channelId: string; onClose: () => void }>;
  channel: ChannelRecord;
  children: string;
};

const Opens = ({ dialog, channel, children }: OpensProps) => (
  <Item onSelect={() => openDialog(dialog, { channelId: channel._id })}>{children}</Item>
);
