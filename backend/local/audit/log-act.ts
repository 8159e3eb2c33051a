import { authorName } from '#backend/local/people/people.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import type { AuditRecord } from '#backend/records/audit.ts';

type Act = Omit<AuditRecord, 'id' | 'at' | 'by' | 'byId' | 'forName'> & {
  /** Who did it, if that isn't who asks. */
  byId?: string;
};

/**
 * Writes into a server's log what is being done. It is saved with what it tells of, or not at all.
 *
 * ```ts
 * logAct(call, serverId, { kind: 'ownership', targetId, targetName });
 * ```
 */
export function logAct(call: Call, serverId: string, { byId, ...act }: Act) {
  const { me, bot, tables, hub, now } = call;
  const id = crypto.randomUUID();
  const last = tables.audit.in(serverId).at(-1);
  const actor = byId ?? bot?.id ?? me._id;
  tables.audit.set(id, {
    ...act,
    id,
    server_id: serverId,
    // No two have the same, so that each page goes on exactly where the last one ended.
    at: Math.max(now(), (last?.at ?? 0) + 1),
    by: authorName(tables, actor),
    byId: actor,
    ...(bot && { forName: authorName(tables, me._id) }),
  });
  hub.fire(`audit:server:${serverId}`);
}
