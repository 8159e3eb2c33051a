import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id, nothing } from '#backend/procedures/inputs.ts';
import type { PlacedChannelRecord } from '#backend/records/channel.ts';
import type { ServerDetail, ServerRecord } from '#backend/records/server.ts';

export const servers = {
  list: procedure(nothing).answers<ServerRecord[]>(),

  /** Null for a server that the person isn't in. */
  get: procedure(z.object({ serverId: id })).answers<ServerDetail | null>(),

  /** Every channel that the person sees, of all their servers. */
  channels: procedure(nothing).answers<PlacedChannelRecord[]>(),

  create: procedure(z.object({ name: z.string().trim().min(1).max(100) })).answers<{
    serverId: string;
  }>(),

  /** Joins a public server. */
  join: procedure(z.object({ serverId: id, acceptRules: z.boolean().optional() })).answers<{
    serverId: string;
  }>(),
};
