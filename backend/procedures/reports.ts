import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id } from '#backend/procedures/inputs.ts';
import {
  REPORT_ACTIONS,
  REPORT_REASONS,
  type ReportReason,
  type ServerReport,
} from '#backend/records/report.ts';

const report = {
  reason: z.enum(REPORT_REASONS.map(([name]) => name) as [ReportReason, ...ReportReason[]]),
  note: z.string().trim().max(1_000).optional(),
  /** Goes to whoever runs the backend, not to the server's moderators. */
  toOperator: z.boolean(),
};

export const reports = {
  message: procedure(z.object({ messageId: id, ...report })).answers<void>(),
  person: procedure(z.object({ serverId: id, memberId: id, ...report })).answers<void>(),

  /** The open ones that the person may deal with, the newest first. */
  list: procedure(z.object({ serverId: id })).answers<ServerReport[]>(),

  /** Closes a report, once that was done about it. */
  resolve: procedure(
    z.object({ serverId: id, reportId: id, action: z.enum(REPORT_ACTIONS) }),
  ).answers<void>(),
};
