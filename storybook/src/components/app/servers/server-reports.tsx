/** What people reported to a server's moderators, with the steps that these may take. */
import type { PermissionName } from '#backend/permission-names/index.ts';
import type { ReportAction, ServerReport } from '#backend/records/report.ts';
import { plainNames } from '#common/texts/references.ts';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { dateTimeLong, shortDateTime } from '#storybook/src/lib/format-time.ts';

/**
 * A step is offered only if `needs` and `applies` both allow it; one that is left out sets no
 * condition. `confirm` gets the name of the person reported, not of the reporter.
 */
type Step = {
  action: ReportAction;
  label: string;
  needs?: PermissionName;
  /** What a bot has to have confirmed. */
  confirm: (name: string) => string;
  /** Whether it can still be done. */
  applies?: (report: ServerReport) => boolean;
};

/**
 * The order here is the order of the buttons. Dismiss has to stay last: it has no conditions, so
 * it is in each report's row, and the `last:ms-auto` class pushes it to the far end, away from the
 * others.
 */
const STEPS: readonly Step[] = [
  {
    action: 'deleted',
    label: 'Delete message',
    needs: 'can_manage_messages',
    confirm: (name) => `Deletes the reported message by ${name}`,
    // Reports that aren't about a message have no `messageId`, so there is nothing to delete.
    applies: ({ messageId }) => messageId !== undefined,
  },
  {
    action: 'timed_out',
    label: 'Time out 1 hour',
    needs: 'can_timeout',
    confirm: (name) => `Times ${name} out for an hour`,
    // Rules out bots and those who are 'gone', as only a present member can be timed out.
    applies: ({ target }) => target.kind === 'member',
  },
  {
    action: 'kicked',
    label: 'Remove',
    needs: 'can_kick',
    confirm: (name) => `Removes ${name} from this server, with the bots they made`,
    applies: ({ target }) => target.kind === 'member',
  },
  {
    action: 'banned',
    label: 'Ban',
    needs: 'can_ban',
    confirm: (name) => `Bans ${name} from this server`,
    // Wider than the two steps above: someone who has left can still be banned.
    applies: ({ target }) => target.kind !== 'bot',
  },
  {
    action: 'dismissed',
    label: 'Dismiss',
    // Needs no permission, so whoever sees a report can close it.
    confirm: (name) => `Closes the report about ${name} for all moderators`,
  },
];

type ServerReportsProps = {
  /** Nothing until they are known. */
  readonly rows: readonly ServerReport[] | undefined;
  /** What the viewer holds here. */
  readonly can: readonly string[];
  /** The button waits for it. */
  readonly onStep: (report: ServerReport, action: ReportAction) => unknown;
};

/**
 * Undefined rows show the loading line and an empty list the "No open reports." line. Rows are
 * drawn in the order given and none are filtered out here; which reports the viewer may see has to
 * be settled before they come in.
 */
export const ServerReports = ({ rows, can, onStep }: ServerReportsProps) => (
  <SettingsSection
    anchor="server-reports"
    description="Reports people here sent to this server's moderators. Reports about you, or about someone who ranks as high as you, don't show."
  >
    {!rows && <p role="status">Loading…</p>}
    {rows?.length === 0 && <p>No open reports.</p>}
    {rows?.map((report) => (
      <Report key={report.id} report={report} can={can} onStep={onStep} />
    ))}
  </SettingsSection>
);

/**
 * One report: who it is about, why, by whom and when, then the reporter's note and the snapshot if
 * there are any, and the steps. A click only passes the report and the action to `onStep`; the
 * report stays until the parent passes other rows.
 */
function Report({
  report,
  can,
  onStep,
}: { report: ServerReport } & Omit<ServerReportsProps, 'rows'>) {
  // `at` must be a valid time, since `toISOString` throws on an invalid date. In a `snapshot` the
  // text may be empty, which shows as "(no text)", and the file names get a line only if there are
  // some.
  const { target, reporter, reason, note, at, snapshot } = report;
  // Without `applies` the call gives undefined, which `??` turns into true, while a false answer
  // stays false. For a member's message and a viewer with only 'can_timeout', the delete, remove
  // and ban steps drop out by `needs`, leaving "Time out 1 hour" and "Dismiss".
  const steps = STEPS.filter(
    ({ needs, applies }) => (!needs || can.includes(needs)) && (applies?.(report) ?? true),
  );
  return (
    <article aria-label={`Report about ${target.name}`}>
      <p className="wrap-anywhere text-muted-foreground text-note">
        <bdi className="font-semibold text-body text-foreground">{target.name}</bdi> ·{' '}
        {reason.replaceAll('_', ' ')} · reported by <bdi>{reporter.name}</bdi> ·{' '}
        <time dateTime={new Date(at).toISOString()} title={dateTimeLong(at)}>
          {shortDateTime(at)}
        </time>
      </p>
      {note && (
        <p dir="auto" className="wrap-anywhere mt-1 whitespace-pre-wrap">
          {note}
        </p>
      )}
      {snapshot && (
        <blockquote className="mt-2 rounded-md bg-muted px-3 py-2">
          <p dir="auto" className="wrap-anywhere max-h-48 overflow-y-auto whitespace-pre-wrap">
            {plainNames(snapshot.text) || '(no text)'}
          </p>
          {snapshot.files.length > 0 && (
            <p className="wrap-anywhere text-caption text-muted-foreground">
              Files: {snapshot.files.join(', ')}
            </p>
          )}
        </blockquote>
      )}
      <div className="-mx-2.5 mt-1.5 flex flex-wrap">
        {steps.map(({ action, label, confirm }) => (
          <Button
            key={action}
            size="sm"
            variant="ghost"
            data-agent-confirm={confirm(target.name)}
            className="text-muted-foreground last:ms-auto"
            onClick={() => onStep(report, action)}
          >
            {label}
          </Button>
        ))}
      </div>
    </article>
  );
}
