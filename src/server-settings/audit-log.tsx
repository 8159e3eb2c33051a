/*
 * Shows the audit log of the open server and saves a span of days from it as a CSV file. The
 * newest 50 rows come from a query; older ones are fetched on request, kept in state and put
 * behind them. An export doesn't use the rows on screen: it reads pages of its own under the same
 * kind filter, has itself logged, and then saves the file.
 */
import { useState } from 'react';
import type { AuditRecord } from '#backend/records/audit.ts';
import { attempt } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { usePlace } from '#src/workspace/place.ts';
import { can } from '#src/workspace/place-store.ts';
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import { LoadFailedLine } from '#storybook/src/components/app/load-failed.tsx';
import { ServerAuditLog } from '#storybook/src/components/app/servers/server-audit-log.tsx';
import { auditCsv } from '#storybook/src/lib/audit-text.ts';
import { DAY_MS } from '#storybook/src/lib/format-time.ts';
import { saveBlob } from '#storybook/src/lib/save-file.ts';

const PAGE = 50;
const EXPORT_PAGE = 100;

function AuditLog() {
  const serverId = usePlace(({ server }) => server?._id) ?? '';
  // The key makes a new page for another server, so neither the filter nor older rows are carried
  // over.
  return <AuditLogPage key={serverId} serverId={serverId} />;
}

type Older = { rows: readonly AuditRecord[]; finished: boolean };

const NONE: Older = { rows: [], finished: false };

function AuditLogPage({ serverId }: { serverId: string }) {
  const [kind, setKind] = useState('all');
  const [older, setOlder] = useState(NONE);
  const [exporting, setExporting] = useState(false);
  const filter = { serverId, ...(kind !== 'all' && { kind }) };
  const newest = useQuery('members.auditLog', { ...filter, limit: PAGE }, { enabled: !!serverId });
  const retry = useRetry(newest);
  const rows = newest.data && [...newest.data, ...older.rows];
  const last = rows?.at(-1);

  // A page of fewer than 50 ends the log: of 71 rows the query has 50, this brings 21, and the
  // button goes. A failed call leaves the rows alone, so it can be pressed again.
  async function loadOlder({ at, id }: AuditRecord) {
    const asked = rpc.members.auditLog({ ...filter, limit: PAGE, before: { at, id } });
    const found = await attempt(asked, "Couldn't load older rows.");
    if (!found) return;
    // The filter may have changed meanwhile.
    setOlder((now) =>
      now === older ? { rows: [...older.rows, ...found], finished: found.length < PAGE } : now,
    );
  }

  async function exportDays(from: string, to: string) {
    setExporting(true);
    const days = { ...filter, from, to };
    await attempt(takeAlong(days), "Couldn't export the log.");
    setExporting(false);
  }

  return (
    <ServerAuditLog
      rows={rows}
      kind={kind}
      onKind={(next) => {
        setKind(next);
        // A new object each time, because loadOlder compares by identity. If NONE itself were set
        // again, an answer for the former filter could still pass as current.
        setOlder({ ...NONE });
      }}
      onOlder={
        newest.data?.length === PAGE && !older.finished && last ? () => loadOlder(last) : undefined
      }
      onExport={(from, to) => void exportDays(from, to)}
      exporting={exporting}
      failure={retry.failed && !rows ? <LoadFailedLine what="the log" {...retry} /> : undefined}
    />
  );
}

type Days = { serverId: string; kind?: string; from: string; to: string };

/** Saves the acts of these days as a table. It is in the log before anybody has the file. */
async function takeAlong({ from, to, ...filter }: Days) {
  const since = Date.parse(from);
  const rows: AuditRecord[] = [];
  // The last day counts in full: Date.parse gives its midnight in UTC, and a day later is where
  // the next one starts.
  let before = { at: Date.parse(to) + DAY_MS, id: '' };
  for (;;) {
    const page = await rpc.members.auditLog({ ...filter, limit: EXPORT_PAGE, since, before });
    rows.push(...page);
    const last = page.at(-1);
    // A short or empty page is the last: 250 acts take three calls, and so do 200, with the third
    // one empty.
    if (!last || page.length < EXPORT_PAGE) break;
    before = { at: last.at, id: last.id };
  }
  // Comes after the loop, as it needs the number of rows. If it fails, the error skips the save
  // and ends up in exportDays.
  await rpc.members.auditExported({ ...filter, from, to, rows: rows.length });
  const file = new Blob([auditCsv(rows)], { type: 'text/csv;charset=utf-8' });
  saveBlob(file, `audit-log-${from}-to-${to}.csv`);
}

export const auditLog: Section = {
  page: 'server-audit',
  View: AuditLog,
  applies: (place) => can(place, 'can_view_audit_log'),
  rows: [
    {
      anchor: 'server-audit',
      label: 'Audit log',
      keywords: 'history moderation who changed roles permissions publish',
    },
    {
      anchor: 'server-audit-export',
      label: 'Export the audit log',
      keywords: 'download csv spreadsheet records',
    },
  ],
};
