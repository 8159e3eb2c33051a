import type { Backend, Call } from '#backend/local/shared/backend.ts';
import { notFound } from '#backend/local/shared/refusal.ts';
import { requirePermission, requireServer, seesChannel } from '#backend/local/shared/rights.ts';
import type { ChannelRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import type { ChannelRecord } from '#backend/records/channel.ts';

/** The channels of a server in their order. */
export const channelsOf = ({ channels }: Tables, serverId: string): ChannelRow[] =>
  channels
    .filter((channel) => channel.server_id === serverId)
    .sort((a, b) => a.position - b.position);

export const channelRecord = ({ position, ...record }: ChannelRow): ChannelRecord => record;

/** A channel that the person sees and may change. */
export function requireOwnChannel(
  { me, tables }: Call,
  { serverId, channelId }: { serverId: string; channelId: string },
): ChannelRow {
  requirePermission(requireServer(tables, me, serverId), me, 'can_manage_channels');
  const channel = tables.channels.get(channelId);
  if (channel?.server_id !== serverId || !seesChannel(tables, channel, me._id)) {
    throw notFound('channel');
  }
  return channel;
}

/** Tells everybody in the server that its channels changed, or who sees them. */
export function tellChannels({ tables, hub }: Backend, serverId: string) {
  hub.fire(`channels:server:${serverId}`);
  // The list of all channels and what is unread hang on these.
  for (const { person_id } of tables.servers.get(serverId)?.members ?? []) {
    hub.fire(`members:user:${person_id}`, `reads:user:${person_id}`, `mentions:user:${person_id}`);
  }
}
