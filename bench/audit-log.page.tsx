/*
 * Times how long a server's audit log takes to paint with 50,000 rows, beside 50. `timeLog` mounts
 * the log in a scrolling box of fixed size, the same for both counts, so only the number of rows
 * differs.
 */
import type { AuditRecord } from '#backend/records/audit.ts';
import type { Figure } from '#bench/figure.ts';
import { timePainted } from '#bench/frames.ts';
import { mount } from '#bench/mount.ts';
import { ServerAuditLog } from '#storybook/src/components/app/servers/server-audit-log.tsx';
import '#storybook/src/styles.css';

/**
 * Newest first: each row is a minute older than the one before. Fifty people take turns, so row 51
 * is by Person 1 again, while each row has a target of its own.
 */
const acts = (count: number): AuditRecord[] =>
  Array.from({ length: count }, (_, index) => ({
    id: String(index),
    at: 1_800_000_000_000 - index * 60_000,
    kind: 'moderation',
    by: `Person ${index % 50}`,
    byId: `p${index % 50}`,
    mod: { action: 'timeout', target: `Person ${index}`, minutes: 60 },
  }));

function timeLog(count: number) {
  // Made before the timed callback, which then has only the mounting to do.
  const rows = acts(count);
  return timePainted(() =>
    mount(
      <div className="@container/settings" style={{ height: 800, width: 640, overflow: 'auto' }}>
        <ServerAuditLog rows={rows} kind="all" onKind={() => {}} onExport={() => {}} />
      </div>,
    ),
  );
}

/** A server's log once its answer is there: the page that comes first, and all that can be loaded. */
export default async function auditLog(): Promise<Figure[]> {
  return [
    {
      name: '50,000 acts of a log, painted, beside the newest 50',
      ours: await timeLog(50_000),
      bare: await timeLog(50),
      unit: 'ms',
    },
  ];
}
