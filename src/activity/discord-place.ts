import type { ShellActivity } from '#app/stores/shell.store.ts';
import type { ChannelRecord } from '#backend/records/channel.ts';
import type { ServerDetail } from '#backend/records/server.ts';

type Here = {
  /** The open server. */
  server?: Pick<ServerDetail, 'server' | 'channels'>;
  channel?: ChannelRecord;
  /** A direct message is open. */
  dm: boolean;
  /** The call that is on. */
  call?: { serverId?: string; serverName: string; channelId: string; channelName: string };
};

/** What others may see of where the person is: of a private channel no more than its server. */
export function activityOf({ server, channel, dm, call }: Here): Omit<ShellActivity, 'since'> {
  if (call) {
    if (!call.serverId) return { kind: 'dm' };
    const isOpen = server?.server._id === call.serverId;
    const known = isOpen ? server.channels.find(({ _id }) => _id === call.channelId) : undefined;
    return {
      kind: 'voice',
      server: call.serverName,
      ...(isOpen && iconOf(server)),
      ...(known && !known.private && { channel: call.channelName, serverId: call.serverId }),
    };
  }
  if (dm) return { kind: 'dm' };
  if (!server) return { kind: 'home' };
  return {
    kind: kindOf(channel),
    server: server.server.name,
    ...iconOf(server),
    ...(channel && !channel.private && { channel: channel.name, serverId: server.server._id }),
  };
}

const iconOf = ({ server: { icon } }: Pick<ServerDetail, 'server'>) => (icon ? { icon } : {});

function kindOf(channel: ChannelRecord | undefined): ShellActivity['kind'] {
  if (channel?.bot_project) return 'project';
  return channel?.type === 'forum' ? 'forum' : 'text';
}
