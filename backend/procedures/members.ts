import { z } from 'zod';
import { PERMISSIONS } from '#backend/permission-names/index.ts';
import { procedure } from '#backend/procedures/declare.ts';
import { id } from '#backend/procedures/inputs.ts';
import type { AuditRecord } from '#backend/records/audit.ts';
import type { BanRecord, BotRole, PermissionGrant } from '#backend/records/server.ts';

const member = { serverId: id, memberId: id };

const grant = { serverId: id, permission: z.enum(PERMISSIONS), subject: id };

/** A day as the export of the log names it. */
const day = z.iso.date();

export const members = {
  /** Bots have roles, too, but are no billing admins. */
  setRole: procedure(
    z.object({ ...member, role: z.enum(['admin', 'moderator', 'billing_admin']), on: z.boolean() }),
  ).answers<void>(),

  /** Keeps a member from writing for so long; 0 lets them write again. With `atLeast`, more time stays. */
  timeout: procedure(
    z.object({
      ...member,
      minutes: z.number().int().nonnegative().max(40_320),
      atLeast: z.boolean().optional(),
    }),
  ).answers<void>(),

  /** Whoever names themselves leaves. */
  remove: procedure(z.object(member)).answers<void>(),

  ban: procedure(
    z.object({ ...member, reason: z.string().trim().max(300).optional() }),
  ).answers<void>(),

  unban: procedure(z.object(member)).answers<void>(),
  bans: procedure(z.object({ serverId: id })).answers<BanRecord[]>(),

  /** What was given to whom. Who may not change that reads only of the roles and of themselves. */
  permissions: procedure(z.object({ serverId: id })).answers<PermissionGrant[]>(),
  grantPermission: procedure(z.object(grant)).answers<void>(),
  revokePermission: procedure(z.object(grant)).answers<void>(),

  /** The roles that a bot has, and who besides its maker can ask it. */
  botAccess: procedure(z.object({ serverId: id, botId: id })).answers<{
    roles: BotRole[];
    askers: { id: string; name: string }[];
  }>(),

  /** The newest `limit` acts, from `since` on and before an act or a moment. */
  auditLog: procedure(
    z.object({
      serverId: id,
      limit: z.number().int().positive().max(100),
      kind: z.string().max(100).optional(),
      before: z.object({ at: z.number(), id: z.string().max(200) }).optional(),
      since: z.number().optional(),
    }),
  ).answers<AuditRecord[]>(),

  /** Tells that so much of the log was taken away. */
  auditExported: procedure(
    z.object({
      serverId: id,
      from: day,
      to: day,
      rows: z.number().int().nonnegative(),
      kind: z.string().max(100).optional(),
    }),
  ).answers<void>(),
};
