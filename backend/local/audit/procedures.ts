/*
 * Gives out a server's log in pages, newest first, and notes in the same log that it was exported.
 * Both calls check the right to read it before they do anything else. Rows lie in order of time,
 * which the search for a page's start and the early stop rely on.
 */
import { logAct } from '#backend/local/audit/log-act.ts';
import type { AuditRow } from '#backend/local/audit/tables.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { requirePermission, requireServer } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { AuditRecord } from '#backend/records/audit.ts';
import { firstIndex } from '#common/first-index.ts';

export const auditProcedures: Router<'members'> = {
  auditLog({ serverId, limit, kind, before, since = 0 }, call) {
    requireReader(call, serverId);
    const rows = call.tables.audit.in(serverId);
    const found: AuditRecord[] = [];
    let index = rows.length;
    // With rows at 10, 20 and 30 and `before.at` at 30, the index is 2, so the page starts with
    // 20.
    if (before) index = firstIndex(rows.length, (place) => (rows[place]?.at ?? 0) >= before.at);
    while (found.length < limit && index > 0) {
      const row = rows[--index];
      if (!row || row.at < since) break;
      if (!kind || row.kind === kind) found.push(recordOf(row));
    }
    return found;
  },

  auditExported({ serverId, from, to, rows, kind }, call) {
    requireReader(call, serverId);
    logAct(call, serverId, { kind: 'export', detail: { rows, from, to, ...(kind && { kind }) } });
  },
};

function requireReader({ me, tables }: Call, serverId: string) {
  requirePermission(requireServer(tables, me, serverId), me, 'can_view_audit_log');
}

const recordOf = ({ server_id, ...record }: AuditRow): AuditRecord => record;
