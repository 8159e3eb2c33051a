import { logAct } from '#backend/local/audit/log-act.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { ReportRow } from '#backend/local/reports/tables.ts';
import type { Backend, Call } from '#backend/local/shared/backend.ts';
import { tellOperators } from '#backend/local/shared/operators.ts';
import { forbidden, notFound, Refusal } from '#backend/local/shared/refusal.ts';
import {
  memberOf,
  requireMessage,
  requirePermission,
  requireServer,
  sees,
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
    const report = { ...words, ...about, reporter_id: call.me._id };
    const server = serverOf(call.tables, message.channel_id);
    // A conversation has no moderators.
    if (toOperator || !server || isAboveAll(server, report)) tellOfReport(call, report, server);
    else file(call, server, report);
  },

  person({ serverId, memberId, toOperator, ...words }, call) {
    const server = requireServer(call.tables, call.me, serverId);
    if (!memberOf(server, memberId)) throw notFound('member');
    if (memberId === call.me._id) throw forbidden();
    const report = { ...words, target_id: memberId, reporter_id: call.me._id };
    if (toOperator || isAboveAll(server, report)) tellOfReport(call, report, server);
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

type Report = Omit<ReportRow, 'id' | 'server_id' | 'at'>;

/** Whoever owns a server answers to nobody in it. */
const isAboveAll = (server: ServerRow, { target_id }: Report) => target_id === server.owner_id;

/** Somebody may come to own the server before its moderators have read what was said about them. */
export function passOnReports(backend: Backend) {
  const { reports, servers } = backend.tables;
  for (const [id, report] of reports) {
    const server = servers.get(report.server_id);
    if (!server || !isAboveAll(server, report)) continue;
    reports.delete(id);
    tellOfReport(backend, report, server);
  }
}

/** What somebody sends about the same thing again replaces what they sent before. */
function file({ tables, hub, now }: Call, server: ServerRow, report: Report) {
  const before = tables.reports.find(
    (one) =>
      one.server_id === server._id &&
      one.reporter_id === report.reporter_id &&
      one.target_id === report.target_id &&
      one.messageId === report.messageId,
  );
  const id = before?.id ?? crypto.randomUUID();
  const row = { ...report, id, server_id: server._id, at: now() };
  tables.reports.set(id, row);
  hub.fire(`reports:server:${server._id}`);
}

function tellOfReport(backend: Backend, report: Report, server: ServerRow | undefined) {
  const { target_id, reporter_id, reason, note, messageId, snapshot } = report;
  const name = (id: string) => `${authorName(backend.tables, id)} (${id})`;
  const [, why] = REPORT_REASONS.find(([one]) => one === reason) ?? [];
  const parts = [
    `${name(reporter_id)} reports ${name(target_id)}`,
    server && `in "${server.name}"`,
    `for: ${why}.`,
    note && `They say: "${note}"`,
    snapshot && `The message ${messageId}: "${[snapshot.text, ...snapshot.files].join(' ')}"`,
  ];
  tellOperators(backend, parts.filter(Boolean).join(' '));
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

function reportRecord({ me, tables }: Call, server: ServerRow, report: ReportRow): ServerReport {
  const { server_id, target_id, reporter_id, messageId = '', ...record } = report;
  const message = tables.messages.get(messageId);
  // Whoever doesn't see its place can't delete it.
  const isHidden = message && !sees(tables, me._id, message.channel_id);
  const isMember = memberOf(server, target_id) !== undefined;
  const kind = tables.bots.has(target_id) ? 'bot' : isMember ? 'member' : 'gone';
  return {
    ...record,
    ...(messageId && !isHidden && { messageId }),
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
