import { Table } from '#backend/local/storage/table.ts';
import type { ServerReport } from '#backend/records/report.ts';

/** An open report. What was done about one stands in the server's log. */
export type ReportRow = Pick<
  ServerReport,
  'id' | 'reason' | 'note' | 'at' | 'messageId' | 'snapshot'
> & {
  server_id: string;
  target_id: string;
  reporter_id: string;
};

export const reportTables = () => ({ reports: new Table<ReportRow>() });
