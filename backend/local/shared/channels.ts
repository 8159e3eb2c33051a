/*
 * Sorts a server's channels by position and turns their rows into records.
 */
import type { Tables } from '#backend/local/storage/records.ts';
import type { ChannelRow } from '#backend/local/storage/rows.ts';
import type { ChannelRecord } from '#backend/records/channel.ts';

/** The channels of a server in their order. */
export const channelsOf = ({ channels }: Tables, serverId: string): ChannelRow[] =>
  channels
    .filter((channel) => channel.server_id === serverId)
    .sort((a, b) => a.position - b.position);

/**
 * Takes out `position` alone, so a field added to the row passes into the record too.
 */
export const channelRecord = ({ position, ...record }: ChannelRow): ChannelRecord => record;
