/** The icon and name at the head of a channel, which those who may change them do right there. */
import { AtSign, Hash, type LucideIcon, MessagesSquare, Users } from 'lucide-react';
import type { ReactNode } from 'react';
import type { DmRecord } from '#backend/records/dm.ts';
import type { MarkRecord } from '#backend/records/mark.ts';
import { renameChannel } from '#src/channels/dialogs/edit-channel.tsx';
import { GroupHeading } from '#src/conversations/menus.tsx';
import { attempt } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { typeInComposer } from '#src/workspace/focus-composer.ts';
import { usePlace } from '#src/workspace/place.ts';
import { can, type OpenChannel } from '#src/workspace/place-store.ts';
import { isLetter } from '#src/workspace/type-ahead.ts';
import { PaneHeaderTitle } from '#storybook/src/components/app/frame/pane-header.tsx';
import { MarkButton } from '#storybook/src/components/app/mark-picker/mark-button.tsx';
import { InlineEdit } from '#storybook/src/components/ui/inline-edit.tsx';
import { type Mark, markRecord } from '#storybook/src/lib/marks.ts';

/** Nothing for a name that can't be changed here. */
export function headingOf(
  channel: OpenChannel,
  dm: DmRecord | undefined,
  manages: boolean,
): ReactNode {
  // Groups come first, as they have a heading of their own and don't depend on `manages`. What
  // then has no `server_id` is no channel of a server and can't be renamed here.
  if (dm?.group) return <GroupHeading dm={dm} />;
  if (!channel.server_id || !manages) return;
  return (
    <PaneHeaderTitle className="overflow-visible">
      <InlineEdit
        label="Channel name"
        data-agent-confirm="Renames this channel for everybody"
        maxLength={100}
        typing={false}
        // Whoever has pressed the name and goes on writing talks to people, and renames nothing.
        onKeyDown={(event) => {
          // While the name only shows, the event comes from a button, and a letter goes to the
          // composer. Once the field is open, the event comes from an input, and the letters stay
          // in it.
          if (event.target instanceof HTMLButtonElement && isLetter(event)) typeInComposer();
        }}
        value={channel.name}
        onValueChange={(next, details) => {
          // Compared after trimming: "boats " is "boats" again, so nothing is sent and the field
          // closes. An empty name sends nothing either. By Enter it is cancelled; by leaving the
          // field it is let through, and the old value shows again.
          const name = next.trim();
          if (name && name !== channel.name) renameChannel(channel, name);
          // A field that is left doesn't stay open empty: the channel keeps its name.
          else if (!name && details.reason !== 'focus-out') details.cancel();
        }}
      />
    </PaneHeaderTitle>
  );
}

/**
 * The icon at the head, which opens a picker for those who may change it.
 */
export function ChannelMark({ channel }: { channel: OpenChannel }) {
  const dm = usePlace((place) => place.dm);
  const manages = usePlace((place) => can(place, 'can_manage_channels'));
  const { _id: id, server_id: serverId } = channel;
  // A conversation between two has no mark of its own: it shows a fixed sign, without a label or a
  // way to change it.
  if (dm && !dm.group) return <MarkButton mark={null} fallback={AtSign} />;

  // Conversations and channels are saved by different calls. For a group, the id of the open
  // channel is also the id of the conversation. The type only matters in a server, where a forum
  // has another icon.
  const [icon, what, save]: [LucideIcon, string, (mark: MarkRecord) => Promise<void>] = dm
    ? [Users, 'group', (mark) => rpc.dms.setGroupMark({ dmId: id, ...mark })]
    : [
        channel.type === 'forum' ? MessagesSquare : Hash,
        'channel',
        (mark) => rpc.channels.setMark({ serverId, channelId: id, ...mark }),
      ];
  // Takes null as well, which `markRecord` turns into a record that can be sent like the others.
  const change = (mark: Mark | null) =>
    attempt(save(markRecord(mark)), "Couldn't change the icon.");
  // The key gives each channel a button of its own, so a picker left open doesn't go on to change
  // the next one. In a group everybody may change the mark; in a server it takes the right to
  // manage channels.
  return (
    <MarkButton
      key={id}
      mark={(dm ? dm.mark : channel.mark) ?? null}
      fallback={icon}
      label={`Change the ${what}'s icon and color`}
      onChange={dm || manages ? change : undefined}
    />
  );
}
