/*
 * Keeps the records of the log in one table, grouped by their server.
 */
import { LogTable } from '#backend/local/storage/log-table.ts';
import type { AuditRecord } from '#backend/records/audit.ts';

export type AuditRow = AuditRecord & { server_id: string };

export const auditTables = () => ({
  audit: new LogTable<AuditRow>(({ server_id }) => [server_id]),
});
