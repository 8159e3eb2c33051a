import type { Backend, Call } from '#backend/local/shared/backend.ts';
import { forbidden, notFound } from '#backend/local/shared/refusal.ts';
import {
  permissionsOf,
  requireServer,
  requireVoice,
  seesChannel,
} from '#backend/local/shared/rights.ts';
import type { ChannelRow, ServerRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import type { ChannelRecord } from '#backend/records/channel.ts';

/** The channels of a server in their order. */
export const channelsOf = ({ channels }: Tables, serverId: string): ChannelRow[] =>
  channels
    .filter((channel) => channel.server_id === serverId)
    .sort((a, b) => a.position - b.position);

export const channelRecord = ({ position, ...record }: ChannelRow): ChannelRecord => record;

/** Whoever runs a server looks after its channels, too. */
export function requireChannelManager(call: Call, serverId: string): ServerRow {
  const { me, tables } = call;
  const server = requireServer(tables, me, serverId);
  const can = permissionsOf(server, me._id);
  if (!can.includes('can_manage_channels') && !can.includes('can_manage_server')) throw forbidden();
  // Names and topics are read by everybody.
  requireVoice(call, serverId);
  return server;
}

/** A channel that the person sees and may change. */
export function requireOwnChannel(
  call: Call,
  { serverId, channelId }: { serverId: string; channelId: string },
): ChannelRow {
  requireChannelManager(call, serverId);
  const { me, tables } = call;
  const channel = tables.channels.get(channelId);
  if (channel?.server_id !== serverId || !seesChannel(tables, channel, me._id)) {
    throw notFound('channel');
  }
  return channel;
}

/** Tells everybody in the server that its channels changed, or who sees them. */
export function tellChannels({ tables, hub }: Backend, serverId: string) {
  hub.fire(`channels:server:${serverId}`);
  // The list of all channels, what is unread and where one's bots are hang on these.
  for (const { person_id } of tables.servers.get(serverId)?.members ?? []) {
    hub.fire(
      `members:user:${person_id}`,
      `reads:user:${person_id}`,
      `mentions:user:${person_id}`,
      `bots:user:${person_id}`,
    );
  }
}
