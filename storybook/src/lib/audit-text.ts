/** A server's audit log in words, and as a table to take away. */
import type { AuditRecord } from '#backend/records/audit.ts';

export function words(name: string): string {
  return name.replaceAll('_', ' ');
}

/** What happened, as it follows the name of who did it. */
export function auditLine(record: AuditRecord): string {
  const { kind, targetName, mod, detail: d = {} } = record;
  // `||` passes over an empty `targetName` as well as a missing one.
  const who = targetName || mod?.target || 'someone';
  // The fallback for kinds and moderation actions without a sentence of their own; it names the
  // target only when `targetName` is there.
  const unknown = words(kind) + (targetName ? `: ${targetName}` : '');

  switch (kind) {
    case 'moderation':
      return moderationLine(who, mod) ?? unknown;
    case 'role': {
      if (mod?.action === 'admin') return `made ${who} an admin`;
      if (mod?.action === 'unadmin') return `took admin from ${who}`;
      const role = words(`${d.role ?? mod?.role ?? 'a'}`);
      // A `false` in `detail` wins over `mod`, as `??` falls through only on null or undefined.
      // With neither set, the role reads as taken.
      return (d.on ?? mod?.on)
        ? `gave ${who} the ${role} role`
        : `took the ${role} role from ${who}`;
    }
    case 'permission': {
      const permission = words(`${d.permission}`);
      return d.on
        ? `gave ${who} the "${permission}" permission`
        : `took the "${permission}" permission from ${who}`;
    }
    case 'channel_access':
      return d.private ? `made #${who} private` : `opened #${who} to everyone`;
    case 'ownership':
      return `handed the server to ${who}`;
    case 'invite':
      return d.revoked === 'all'
        ? `revoked every invite link (${d.count})`
        : `revoked the invite link ${d.revoked}`;
    case 'report':
      return `handled a report about ${who}: ${words(`${d.action}`)}`;
    case 'joins':
      if (!d.paused) return 'turned joins back on';
      // Zero hours read like missing ones: paused with no end.
      return d.hours ? `paused joins for ${d.hours} hours` : 'paused joins until turned back on';
    case 'visibility':
      return `made the server ${d.visibility}`;
    case 'email_domain':
      return `${d.on ? 'limited' : 'stopped limiting'} joins to emails at ${who}`;
    case 'export':
      return `exported the log (${d.rows} rows, ${d.from} to ${d.to})`;
    case 'publish':
      return d.step === 'published'
        ? `published ${who} on Platform`
        : `${d.step} a publish by ${who}`;
    default:
      return unknown;
  }
}

/**
 * Gives undefined without `mod` or for an action not listed here, which makes `auditLine` use its
 * fallback.
 */
function moderationLine(who: string, mod: AuditRecord['mod']): string | undefined {
  switch (mod?.action) {
    case 'kicked':
      return `removed ${who}`;
    case 'banned':
      return `banned ${who}`;
    case 'unbanned':
      return `unbanned ${who}`;
    case 'timeout':
      return `timed out ${who} for ${mod.minutes ?? 'some'} minutes`;
    case 'untimeout':
      return `lifted ${who}'s timeout`;
    case 'deleted':
      return `deleted a message by ${who}`;
  }
}

/**
 * The order of the keys is the order of the columns, in the header and in the rows alike, since
 * `auditCsv` takes both from this object.
 */
const COLUMNS: Record<string, (record: AuditRecord) => string | undefined> = {
  time_utc: (record) => new Date(record.at).toISOString(),
  kind: (record) => record.kind,
  by: (record) => record.by,
  by_id: (record) => record.byId,
  for: (record) => record.forName,
  target: (record) => record.targetName ?? record.mod?.target,
  target_id: (record) => record.targetId,
  what: auditLine,
  detail: (record) => record.detail && JSON.stringify(record.detail),
};

export function auditCsv(records: AuditRecord[]): string {
  const columns = Object.values(COLUMNS);
  const rows = records.map((record) => columns.map((column) => column(record)));
  // The header passes through `cell` like the rows do. Every row ends in CRLF, the last one too,
  // so no records still give one complete line. Undefined values become empty cells through the
  // default of `cell`.
  return [Object.keys(COLUMNS), ...rows].map((row) => `${row.map(cell).join(',')}\r\n`).join('');
}

function cell(value = ''): string {
  // Spreadsheets run what begins like this.
  const text = /^[=+\-@\t\r]/.test(value) ? `'${value}` : value;
  // Quoting comes after the apostrophe, so that the apostrophe lands inside the quotes: =A,"B"
  // becomes "'=A,""B""".
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}
