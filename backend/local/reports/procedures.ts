import { logAct } from '#backend/local/audit/log-act.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { ReportRow } from '#backend/local/reports/tables.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { tellOperators } from '#backend/local/shared/operators.ts';
import { forbidden, notFound, Refusal } from '#backend/local/shared/refusal.ts';
import {
  memberOf,
  requireMessage,
  requirePermission,
  requireServer,
  serverOf,
} from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { MessageRow, ServerRow } from '#backend/local/storage/rows.ts';
import { isBelow } from '#backend/permission-names/ranks.ts';
import { botText } from '#backend/records/bot-reply.ts';
import { REPORT_REASONS, type ReportAction, type ServerReport } from '#backend/records/report.ts';

export const reportProcedures: Router<'reports'> = {
  message({ messageId, toOperator, ...words }, call) {
    const message = requireMessage(call.tables, call.me, messageId);
    if (message.author_id === call.me._id) throw forbidden();
    const about = { target_id: message.author_id, messageId, snapshot: snapshotOf(message) };
    const server = serverOf(call.tables, message.channel_id);
    // A conversation has no moderators.
    if (toOperator || !server) tellOfReport(call, { ...words, ...about }, server);
    else file(call, server, { ...words, ...about });
  },

  person({ serverId, memberId, toOperator, ...words }, call) {
    const server = requireServer(call.tables, call.me, serverId);
    if (!memberOf(server, memberId)) throw notFound('member');
    if (memberId === call.me._id) throw forbidden();
    const report = { ...words, target_id: memberId };
    if (toOperator) tellOfReport(call, report, server);
    else file(call, server, report);
  },

  list({ serverId }, call) {
    const server = requireModerated(call, serverId);
    return call.tables.reports
      .filter((report) => report.server_id === serverId && mayDealWith(call, server, report))
      .sort((a, b) => b.at - a.at)
      .map((report) => reportRecord(call, server, report));
  },

  resolve({ serverId, reportId, action }, call) {
    const server = requireModerated(call, serverId);
    const report = call.tables.reports.get(reportId);
    // Another moderator was faster, or the first answer was lost.
    if (report?.server_id !== serverId) return;
    if (!mayDealWith(call, server, report)) throw forbidden();
    if (!isDone(call, server, report, action)) {
      throw new Refusal(409, 'NOT_DONE', "That hasn't been done yet. Try again.");
    }
    call.tables.reports.delete(reportId);
    call.hub.fire(`reports:server:${serverId}`);
    logAct(call, serverId, {
      kind: 'report',
      targetId: report.target_id,
      targetName: authorName(call.tables, report.target_id),
      detail: { action },
    });
  },
};

type Report = Pick<ReportRow, 'target_id' | 'reason' | 'note' | 'messageId' | 'snapshot'>;

/** What somebody sends about the same thing again replaces what they sent before. */
function file({ me, tables, hub, now }: Call, server: ServerRow, report: Report) {
  const before = tables.reports.find(
    (one) =>
      one.server_id === server._id &&
      one.reporter_id === me._id &&
      one.target_id === report.target_id &&
      one.messageId === report.messageId,
  );
  const id = before?.id ?? crypto.randomUUID();
  const row = { ...report, id, server_id: server._id, reporter_id: me._id, at: now() };
  tables.reports.set(id, row);
  hub.fire(`reports:server:${server._id}`);
}

function tellOfReport(call: Call, report: Report, server: ServerRow | undefined) {
  const { target_id, reason, note, messageId, snapshot } = report;
  const name = (id: string) => `${authorName(call.tables, id)} (${id})`;
  const [, why] = REPORT_REASONS.find(([one]) => one === reason) ?? [];
  const parts = [
    `${name(call.me._id)} reports ${name(target_id)}`,
    server && `in "${server.name}"`,
    `for: ${why}.`,
    note && `They say: "${note}"`,
    snapshot && `The message ${messageId}: "${[snapshot.text, ...snapshot.files].join(' ')}"`,
  ];
  tellOperators(call, parts.filter(Boolean).join(' '));
}

/** It may be changed or gone when somebody reads the report. */
function snapshotOf(message: MessageRow): ServerReport['snapshot'] {
  const { text, files, forwarded, poll } = message;
  const said = message.kind === 'bot' ? botText(message.data) : text || forwarded?.text || '';
  return {
    text: [said, ...(poll?.answers ?? [])].join('\n'),
    files: [...files.map(({ name }) => name), ...(forwarded?.files ?? [])],
  };
}

function requireModerated({ me, tables }: Call, serverId: string): ServerRow {
  const server = requireServer(tables, me, serverId);
  requirePermission(server, me, 'can_timeout');
  return server;
}

/** Nobody handles what is said about themselves, or about somebody whom they couldn't act on. */
function mayDealWith({ me }: Call, server: ServerRow, { target_id }: ReportRow): boolean {
  const [mine, theirs] = [me._id, target_id].map((id) => memberOf(server, id));
  return target_id !== me._id && mine !== undefined && (!theirs || isBelow(theirs, mine));
}

function reportRecord({ tables }: Call, server: ServerRow, report: ReportRow): ServerReport {
  const { server_id, target_id, reporter_id, ...record } = report;
  const isMember = memberOf(server, target_id) !== undefined;
  const kind = tables.bots.has(target_id) ? 'bot' : isMember ? 'member' : 'gone';
  return {
    ...record,
    target: { id: target_id, name: authorName(tables, target_id), kind },
    reporter: { name: authorName(tables, reporter_id) },
  };
}

/** The log says what was done, so it has to be so. */
function isDone(
  { tables, now }: Call,
  server: ServerRow,
  { target_id, messageId = '' }: ReportRow,
  action: ReportAction,
): boolean {
  const member = memberOf(server, target_id);
  switch (action) {
    case 'deleted':
      return !!messageId && tables.messages.get(messageId)?.removed_at !== null;
    case 'timed_out':
      return (member?.timeout ?? 0) > now();
    case 'kicked':
      return !member;
    case 'banned':
      return tables.bans.has(`${server._id}/${target_id}`);
    case 'dismissed':
      return true;
  }
}
