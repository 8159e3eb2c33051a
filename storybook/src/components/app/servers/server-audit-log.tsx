/** Who changed what in a server, and a way to take that along as a file. */
import { type ReactNode, useId, useState } from 'react';
import type { AuditRecord } from '#backend/records/audit.ts';
import { ChoiceMenu } from '#storybook/src/components/app/choice-menu.tsx';
import { LongRows } from '#storybook/src/components/app/settings/long-rows.tsx';
import { SettingRow, STACKS } from '#storybook/src/components/app/settings/setting-row.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { DATE_FOCUS } from '#storybook/src/components/ui/field-look.ts';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { auditLine, words } from '#storybook/src/lib/audit-text.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import { DAY_MS, dateTimeLong, shortDateTime } from '#storybook/src/lib/format-time.ts';

/**
 * The chosen value goes to onKind as it stands. Nothing here filters the rows, so the parent has
 * to pass those that fit the kind.
 */
const AUDIT_FILTERS: readonly { value: string; label: string }[] = [
  { value: 'all', label: 'Everything' },
  { value: 'moderation', label: 'Moderation' },
  { value: 'role', label: 'Roles' },
  { value: 'permission', label: 'Permissions' },
  { value: 'channel_access', label: 'Channel access' },
  { value: 'ownership', label: 'Ownership' },
  { value: 'invite', label: 'Invites' },
  { value: 'report', label: 'Reports' },
  { value: 'joins', label: 'Joins' },
  { value: 'publish', label: 'Publishes' },
  { value: 'export', label: 'Exports' },
];

type Exporting = {
  /** Both days, as "YYYY-MM-DD", are in it. */
  readonly onExport: (from: string, to: string) => void;
  readonly exporting: boolean;
};

/**
 * Partial makes the export optional: without onExport its row isn't drawn, and exporting counts as
 * false.
 */
type ServerAuditLogProps = Partial<Exporting> & {
  /** Nothing until they are known. The newest come first. */
  readonly rows: readonly AuditRecord[] | undefined;
  readonly kind: string;
  readonly onKind: (kind: string) => void;
  /** There are older ones. The button waits for it. */
  readonly onOlder?: (() => unknown) | undefined;
  /** In place of the rows, when they can't be loaded. */
  readonly failure?: ReactNode;
};

/**
 * The kind, the rows and the paging all belong to the parent. A failure takes the place of the
 * rows alone, so the filter stays within reach, as do the export and "Load older" where they are
 * given.
 */
export function ServerAuditLog({
  rows,
  kind,
  onKind,
  onOlder,
  onExport,
  exporting = false,
  failure,
}: ServerAuditLogProps) {
  // A kind that isn't in the fixed list gets an entry of its own at the end, labelled by words, so
  // the menu has an item for its current value. With 'role' the list stays as it is.
  const filters = AUDIT_FILTERS.some(({ value }) => value === kind)
    ? AUDIT_FILTERS
    : [...AUDIT_FILTERS, { value: kind, label: words(kind) }];
  return (
    <>
      <SettingsSection description="Who changed what in this server. Rows stay for the life of the server.">
        <SettingRow anchor="server-audit" label="Show">
          <ChoiceMenu
            label="Show"
            className="w-40"
            items={filters}
            value={kind}
            onValueChange={onKind}
          />
        </SettingRow>
        {onExport && <AuditExport onExport={onExport} exporting={exporting} />}
      </SettingsSection>
      {failure ?? <Rows rows={rows} />}
      {onOlder && (
        <Button variant="ghost" className="self-center" onClick={() => onOlder()}>
          Load older
        </Button>
      )}
    </>
  );
}

/**
 * Undefined rows mean that the answer is still to come, an empty array that there is nothing to
 * show.
 */
function Rows({ rows }: Pick<ServerAuditLogProps, 'rows'>) {
  if (!rows) return <p role="status">Loading…</p>;
  if (!rows.length) {
    return <p className="px-4 text-muted-foreground">Nothing here yet.</p>;
  }
  // The top row is found by comparing each record with rows[0] itself; it goes without the border
  // that parts the others from the row above.
  return (
    <LongRows>
      {rows.map((record) => (
        <Act key={record.id} record={record} first={record === rows[0]} />
      ))}
    </LongRows>
  );
}

/** Words and dates are made only for those that are drawn. */
const Act = ({ record, first }: { record: AuditRecord; first: boolean }) => (
  <div
    className={cn(
      'flex min-w-0 gap-5 px-4 py-2 text-muted-foreground text-note',
      !first && 'border-t',
    )}
  >
    <span className="wrap-anywhere min-w-0 flex-1">
      <bdi className="font-semibold text-foreground">{record.by}</bdi>
      {record.forName && ` for ${record.forName}`} {auditLine(record)}
    </span>
    <time
      dateTime={new Date(record.at).toISOString()}
      title={dateTimeLong(record.at)}
      className="shrink-0 text-caption tabular-nums"
    >
      {shortDateTime(record.at)}
    </time>
  </div>
);

/**
 * The ISO string is in UTC, so its first ten characters are the UTC day, wherever the viewer is.
 * 23:30 on 9 March at UTC-5 is 04:30 on 10 March in UTC, and gives the 10th. It is also the form a
 * date input takes as its value.
 */
const dayOf = (at: number) => new Date(at).toISOString().slice(0, 10);

/**
 * Days stay strings throughout. Written as year, month and day with leading zeros, they sort like
 * the calendar, so '2025-12-31' < '2026-03-09' holds as plain text. Equal days pass and export
 * that one day. The inputs' min and max don't stop a typed date from crossing the other, so the
 * button tests the order itself, along with empty fields.
 */
export function AuditExport({ onExport, exporting }: Exporting) {
  // The clock is read once, on mount. Both ends count, so the first range spans 31 days: with
  // 2026-03-31 as the last day, it starts on 2026-03-01.
  const [from, setFrom] = useState(() => dayOf(Date.now() - 30 * DAY_MS));
  const [to, setTo] = useState(() => dayOf(Date.now()));
  const hint = useId();
  // The hint gets an id so that the button can point to it as its description. The button stays
  // focusable while an export runs, so whoever pressed it with the keyboard doesn't lose their
  // place; with days that don't fit it is disabled outright.
  return (
    <SettingRow
      anchor="server-audit-export"
      label="Export"
      hint="A CSV file of the rows shown, for these days (UTC). The export goes in the log."
      hintId={hint}
      className={STACKS}
    >
      <div className="flex flex-wrap items-center gap-1.5">
        <Input
          type="date"
          aria-label="From"
          value={from}
          max={to}
          onValueChange={setFrom}
          className={DATE}
        />
        <Input
          type="date"
          aria-label="To"
          value={to}
          min={from}
          onValueChange={setTo}
          className={DATE}
        />
        <Button
          variant="outline"
          aria-describedby={hint}
          data-agent-confirm="Saves the log as a file, which shows in the log as your doing"
          disabled={exporting || !from || !to || from > to}
          focusableWhenDisabled={exporting}
          data-pending={exporting ? '' : undefined}
          className="text-note"
          onClick={() => onExport(from, to)}
        >
          Download CSV
        </Button>
      </div>
    </SettingRow>
  );
}

/**
 * It can stand below the component that uses it, because it is read on render, after the module
 * has loaded.
 */
const DATE = `w-31 ps-2.25 pe-1.75 text-note tabular-nums ${DATE_FOCUS}`;
