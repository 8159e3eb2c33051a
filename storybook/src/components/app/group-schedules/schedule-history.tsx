/*
 * Lists scheduled requests with their state, their time and what became of them. The caller owns
 * the rows and does the work: a press on a button hands the whole row back through `onOpen` or
 * `onCancel`, and the list changes once new rows are passed in. Two tables turn stored states into
 * words, one for the schedule and one for the reply it led to. While `busy` is set, the buttons in
 * the rows are disabled.
 */
import { useId } from 'react';
import type { ScheduleOutcome, ScheduleRow } from '#backend/records/schedule.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { dateTimeIn } from '#storybook/src/lib/format-time.ts';

/**
 * Keyed by the union of outcome states, so a state added there without words here fails the type
 * check.
 */
const OUTCOMES: Record<ScheduleOutcome['state'], string> = {
  waiting: 'Queued or starting',
  running: 'Reply running',
  error: 'Reply failed',
  finished: 'Reply finished',
  stopped: 'Reply stopped',
  continued: 'Continued in another reply',
  needs_decision: 'Awaiting a decision',
  unknown: 'Reply outcome unknown (legacy record)',
  unavailable: 'Reply unavailable',
};

/**
 * Holds words for just some states. `Row` falls back to the state itself, so "pending" is shown as
 * it stands.
 */
const STATES: Readonly<Record<string, string>> = {
  dispatched: 'Sent to bot',
  invalidated: 'Won’t run',
};

/**
 * Everything besides `rows` is spread onto each `Row`, so a new action added here reaches the rows
 * without further wiring.
 */
type ScheduleHistoryProps = {
  readonly rows: readonly ScheduleRow[];
  readonly busy: boolean;
  readonly onOpen: (row: ScheduleRow) => void;
  readonly onCancel: (row: ScheduleRow) => void;
};

/** What is still to come, and what became of the rest. */
export function ScheduleHistory({ rows, ...actions }: ScheduleHistoryProps) {
  // Ties the list to its visible heading, so a screen reader names the list by that text.
  const heading = useId();
  return (
    <section
      aria-label="Scheduled request history"
      className="flex min-w-0 flex-col gap-2 text-note"
    >
      <h3 id={heading} className="font-semibold text-body">
        Pending and recent requests
      </h3>
      {rows.length ? (
        <ul
          aria-labelledby={heading}
          className="flex min-w-0 flex-col rounded-lg inset-ring inset-ring-border"
        >
          {rows.map((row) => (
            <Row key={row.id} row={row} {...actions} />
          ))}
        </ul>
      ) : (
        <p className="text-muted-foreground">No scheduled requests recorded.</p>
      )}
      <p className="text-pretty text-caption text-muted-foreground">
        All pending requests and up to 50 recent records; daily history shows the latest occurrence.
        Reply finished does not mean the goal succeeded. Open reply to view its available controls.
        Cancel changes future scheduling, not work already sent.
      </p>
    </section>
  );
}

/**
 * Follows the props of the list, with one row in place of them all.
 */
type RowProps = Omit<ScheduleHistoryProps, 'rows'> & { readonly row: ScheduleRow };

/**
 * Builds the title from the parts that apply: a pending daily request to "Ops" reads "Ops · Daily
 * · pending", and a single one reads "Ops · pending", since the `false` is filtered out.
 */
function Row({ row, busy, onOpen, onCancel }: RowProps) {
  const { target, repeat, state, resolved, outcome, text, reason, canCancel } = row;
  // For a pending daily row, `resolved` is the occurrence still to come, hence the "Next: " before
  // it. Other rows show the time without it.
  const isNext = repeat === 'daily' && state === 'pending';
  // The bottom line is left out when there is neither an outcome nor a way to cancel. An outcome
  // without a `replyId` still shows its words, but no button to open it.
  return (
    <li className="flex min-w-0 flex-col gap-1 px-3.5 py-2.75 not-first:border-t not-first:border-border">
      <p className="wrap-anywhere font-medium">
        {[target, repeat === 'daily' && 'Daily', STATES[state] ?? state]
          .filter(Boolean)
          .join(' · ')}
      </p>
      <p className="wrap-anywhere text-muted-foreground">
        {isNext && 'Next: '}
        {resolved}
      </p>
      <LastTime row={row} />
      <p dir="auto" className="wrap-anywhere line-clamp-6 whitespace-pre-wrap">
        {text}
      </p>
      {reason && <p className="wrap-anywhere text-muted-foreground">{reason}</p>}
      {(outcome || canCancel) && (
        <div className="flex flex-wrap items-center gap-2 pt-0.5">
          {outcome && (
            <span className="wrap-anywhere min-w-0 text-muted-foreground">
              {OUTCOMES[outcome.state]}
            </span>
          )}
          {outcome?.replyId !== undefined && (
            <Button size="xs" variant="outline" disabled={busy} onClick={() => onOpen(row)}>
              Open reply
            </Button>
          )}
          {canCancel && (
            <Button
              size="xs"
              variant="outline"
              disabled={busy}
              data-agent-confirm={`Cancels a request to ${target}`}
              onClick={() => onCancel(row)}
            >
              {repeat === 'daily' ? 'Cancel series' : 'Cancel request'}
            </Button>
          )}
        </div>
      )}
    </li>
  );
}

/**
 * Tells how the previous occurrence went, in the zone of the schedule rather than the reader's
 * own.
 */
function LastTime({ row: { lastAt, lastState, lastReason, timeZone } }: { row: ScheduleRow }) {
  // Nothing has gone before, so there is nothing to say. The test is for undefined, so a time of 0
  // would still be shown.
  if (lastAt === undefined) return null;
  // Any state but "dispatched" reads as skipped. `lastReason` follows after a dot, and is filtered
  // out together with its dot when missing.
  const went = lastState === 'dispatched' ? 'Sent to bot' : 'Skipped';
  return (
    <p className="wrap-anywhere text-muted-foreground">
      Last occurrence: {dateTimeIn(lastAt, timeZone)} ({timeZone}) ·{' '}
      {[went, lastReason].filter(Boolean).join(' · ')}
    </p>
  );
}
