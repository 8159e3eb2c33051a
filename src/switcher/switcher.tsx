import { useMemo } from 'react';
import type { PlacedChannelRecord } from '#backend/records/channel.ts';
import { isListed, openChannel } from '#src/channels/channel-kinds.ts';
import { dmMember, toMember } from '#src/chat/lines/member-look.ts';
import { openConversation } from '#src/conversations/open-conversation.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { serverLook } from '#src/servers/server-look.ts';
import { switcherActions } from '#src/switcher/switcher-actions.ts';
import { entryOf } from '#src/workspace/features.ts';
import { focusComposer } from '#src/workspace/focus-composer.ts';
import { usePlaceCovered } from '#src/workspace/frame/covered.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { usePlace } from '#src/workspace/place.ts';
import { useUnread } from '#src/workspace/unread.ts';
import {
  type Destination,
  QuickSwitcher,
} from '#storybook/src/components/app/finding/quick-switcher.tsx';
import { unreadFirst } from '#storybook/src/lib/rank.ts';

const NONE: readonly never[] = [];

/** Every place that the person can go to. */
export function Switcher({ onClose }: { onClose: () => void }) {
  const place = usePlace((whole) => whole);
  const { cid, servers = NONE, dms = NONE } = place;
  // Whoever looks at a call finds their way back to what lies behind it.
  const here = usePlaceCovered() ? undefined : cid;
  const unread = useUnread(({ channels, rooms }) => ({ channels, rooms }));
  const channels = useQuery('servers.channels');
  const people = useQuery('dms.people');
  const { failed: _, ...retry } = useRetry(channels, people);
  const failed = [
    channels.status === 'error' && !channels.data && 'channels',
    people.status === 'error' && !people.data && 'people',
  ].filter(Boolean);

  const rows = useMemo(() => {
    const isNew = (id: string) => !!unread?.channels.includes(id) || !!unread?.rooms.includes(id);
    const known = (channels.data ?? NONE).filter(isListed);
    const [voice, spoken] = [known.filter(isVoice), known.filter((each) => !isVoice(each))];
    const talkedTo = new Set(
      dms.filter(({ group, bot }) => !group && !bot).map(({ user }) => user.id),
    );
    return {
      dms: unreadFirst(
        dms
          .filter(({ id }) => id !== here)
          .map((dm) => ({ id: dm.id, member: dmMember(dm), unread: isNew(`dm:${dm.id}`) })),
      ),
      text: unreadFirst(
        spoken
          .filter(({ _id }) => _id !== here)
          .map((each) => ({ ...rowOf(each), unread: isNew(each._id) })),
      ),
      voice: entryOf('channelKinds', 'voice') && voice.map(rowOf),
      servers: unreadFirst(
        servers.map((server) => ({
          id: server._id,
          server: { ...serverLook(server), name: server.name },
          unread: isNew(server._id),
        })),
      ),
      people: (people.data ?? NONE)
        .filter(({ id }) => !talkedTo.has(id))
        .map((person) => ({ id: person.id, member: toMember(person) })),
    };
  }, [channels.data, people.data, dms, servers, unread, here]);

  function go(kind: Destination, id: string) {
    if (kind === 'person') return void openConversation(id);
    if (kind === 'dm') return openPlace({ room: `dm:${id}` }, { write: true });
    if (kind === 'server') return openPlace({ room: id }, { write: true });
    const channel = channels.data?.find(({ _id }) => _id === id);
    if (!channel) return;
    openChannel(channel, { stay: true });
    if (!isVoice(channel)) focusComposer(id);
  }

  return (
    <QuickSwitcher
      {...rows}
      {...retry}
      loading={!channels.data || !people.data}
      failed={failed.join(' and ')}
      actions={switcherActions(place)}
      onGo={go}
      onClose={onClose}
    />
  );
}

const isVoice = ({ type }: PlacedChannelRecord) => type === 'voice';

const rowOf = ({ _id: id, name, server_name, mark, type }: PlacedChannelRecord) => ({
  id,
  name,
  server: server_name,
  mark,
  forum: type === 'forum',
});
