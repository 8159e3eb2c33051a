import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id, nothing, placeName } from '#backend/procedures/inputs.ts';
import type { PlacedChannelRecord } from '#backend/records/channel.ts';
import type {
  EmailDomains,
  PublicServer,
  ServerDetail,
  ServerRecord,
  VisibilityChange,
} from '#backend/records/server.ts';

const server = { serverId: id };
const visibility = z.enum(['public', 'private']);

export const servers = {
  list: procedure(nothing).answers<ServerRecord[]>(),

  /** Null for a server that the person isn't in. */
  get: procedure(z.object(server)).answers<ServerDetail | null>(),

  /** Every channel that the person sees, of all their servers. */
  channels: procedure(nothing).answers<PlacedChannelRecord[]>(),

  /** What anybody may know of a public server; null for any other. */
  about: procedure(z.object(server)).answers<PublicServer | null>(),

  /** The public servers that are listed, by what their name or description holds. */
  directory: procedure(z.object({ search: z.string().max(200) })).answers<PublicServer[]>(),

  create: procedure(z.object({ name: placeName })).answers<{ serverId: string }>(),

  /** Joins a public server. */
  join: procedure(z.object({ ...server, acceptRules: z.boolean().optional() })).answers<{
    serverId: string;
  }>(),

  rename: procedure(z.object({ ...server, name: placeName })).answers<void>(),

  /** `key` is that of an upload; null for no picture. */
  setImage: procedure(
    z.object({ ...server, which: z.enum(['icon', 'banner']), key: id.nullable() }),
  ).answers<void>(),

  remove: procedure(z.object(server)).answers<void>(),

  /** What opening or closing the server would change for its roles. */
  visibilityChange: procedure(z.object({ ...server, visibility })).answers<VisibilityChange>(),
  setVisibility: procedure(z.object({ ...server, visibility })).answers<void>(),

  setDescription: procedure(
    z.object({ ...server, description: z.string().trim().max(300) }),
  ).answers<void>(),

  /** Whoever joins has to accept them; empty for none. */
  setRules: procedure(z.object({ ...server, rules: z.string().trim().max(2_000) })).answers<void>(),

  /** Asks whoever runs the backend to show the server in the directory. */
  askListing: procedure(z.object(server)).answers<void>(),

  emailDomains: procedure(z.object(server)).answers<EmailDomains>(),
  setEmailDomain: procedure(
    z.object({ ...server, domain: z.string().min(1).max(253), on: z.boolean() }),
  ).answers<void>(),

  /** Offers the server to a member. Nothing changes until they take it. */
  offerOwnership: procedure(z.object({ ...server, memberId: id })).answers<void>(),
  withdrawOwnership: procedure(z.object(server)).answers<void>(),
  answerOwnership: procedure(z.object({ ...server, accept: z.boolean() })).answers<void>(),
};
