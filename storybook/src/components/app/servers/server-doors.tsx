/** Who comes into a server: pausing that during a raid, and the links that let people in. */
import { useState } from 'react';
import type { ServerInvite } from '#backend/records/server.ts';
import { ChoiceMenu } from '#storybook/src/components/app/choice-menu.tsx';
import { SettingAction } from '#storybook/src/components/app/settings/setting-action.tsx';
import { SettingRow, STACKS } from '#storybook/src/components/app/settings/setting-row.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { useDeadline } from '#storybook/src/hooks/use-deadline.ts';
import { DAY_MS, shortDate, shortDateTime } from '#storybook/src/lib/format-time.ts';

/**
 * Stands in for a number in the menu, whose values are strings. It must be turned into null before
 * `onPause`, since `Number('forever')` is NaN.
 */
const FOREVER = 'forever';

/**
 * Apart from FOREVER, each value is a count of hours written as a string that `Number` can read:
 * '6' reaches `onPause` as 6.
 */
const JOIN_PAUSES = [
  { value: '1', label: 'For 1 hour' },
  { value: '6', label: 'For 6 hours' },
  { value: '24', label: 'For 24 hours' },
  { value: FOREVER, label: 'Until I turn it back on' },
];

type PauseJoinsProps = {
  /**
   * In milliseconds since the epoch, as it is compared with `Date.now()`. Null, undefined and 0
   * all lead to the form for starting a pause.
   */
  readonly pausedUntil?: number | null;
  /** Null until that is taken back, 0 to take it back. The button waits for it. */
  readonly onPause: (hours: number | null) => unknown;
};

/**
 * Shows one of two rows under the same "server-joins" name: the way back while a pause runs,
 * otherwise the form that starts one. It doesn't switch by itself after a click; the row changes
 * once a new `pausedUntil` comes in or `useDeadline` gives another answer.
 */
export function PauseJoins({ pausedUntil, onPause }: PauseJoinsProps) {
  // Has to match a value in JOIN_PAUSES. Both hooks stay above the early return, because React
  // needs the same hooks in the same order on each render.
  const [choice, setChoice] = useState('1');
  const isPaused = useDeadline(pausedUntil);
  // The second check narrows `pausedUntil` to a number for the comparison and the date below.
  if (isPaused && pausedUntil) {
    // An end more than 365 days off is worded as having no end. A pause of 24 hours falls well
    // short of that, so its hint gives the date and time.
    return (
      <SettingAction
        id="server-joins"
        label="Joins are paused"
        hint={
          pausedUntil > Date.now() + 365 * DAY_MS
            ? 'Nobody new can join until someone turns it back on.'
            : `Nobody new can join until ${shortDateTime(pausedUntil)}.`
        }
        action="Turn joins back on"
        confirm="Lets new people join this server again"
        onClick={() => onPause(0)}
      />
    );
  }
  // The menu may hand over an empty value, which is skipped so that `choice` stays a real entry.
  // On the button, '24' becomes 24 and FOREVER becomes null; 0 is kept for ending a pause.
  return (
    <SettingRow
      anchor="server-joins"
      label="Pause joins"
      hint="For a raid: nobody new gets in by invite. People already here stay."
      className={STACKS}
    >
      <div className="flex items-center gap-2">
        <ChoiceMenu
          label="How long"
          className="w-48"
          items={JOIN_PAUSES}
          value={choice}
          onValueChange={(next) => next && setChoice(next)}
        />
        <Button
          variant="outline"
          data-agent-confirm="Stops new people joining this server for a while"
          onClick={() => onPause(choice === FOREVER ? null : Number(choice))}
        >
          Pause
        </Button>
      </div>
    </SettingRow>
  );
}

type ServerInvitesProps = {
  /** Nothing until they are known. */
  readonly invites: readonly ServerInvite[] | undefined;
  /** Without a code, all of them. The button waits for it. */
  readonly onRevoke: (code?: string) => unknown;
};

/**
 * Undefined invites show the loading line, an empty list shows the "No live" line, and otherwise
 * there is a row for each code with "Revoke every link" below. An invite without an end, used 3
 * times out of 10, reads "No end · 3 of 10 used". The last button calls `onRevoke()` through an
 * arrow function, so that nothing the click passes on can be taken for a code; a missing code
 * means all links.
 */
export const ServerInvites = ({ invites, onRevoke }: ServerInvitesProps) => (
  <SettingsSection
    title="Invite links"
    description="Links that still let people in. A link stops working when it ends, runs out of uses or is revoked."
  >
    {invites?.map(({ code, by, expiresAt, uses, maxUses }) => (
      <SettingRow
        key={code}
        label={<code className="font-mono font-normal text-note">{code}</code>}
        hint={[
          `By ${by}`,
          expiresAt === null ? 'No end' : `Ends ${shortDate(expiresAt)}`,
          maxUses === null ? `${uses} used` : `${uses} of ${maxUses} used`,
        ].join(' · ')}
      >
        <Button
          size="sm"
          variant="ghost"
          aria-label={`Revoke ${code}`}
          data-agent-confirm={`Turns off the invite link ${code}`}
          onClick={() => onRevoke(code)}
        >
          Revoke
        </Button>
      </SettingRow>
    ))}
    {!invites && <p role="status">Loading…</p>}
    {invites?.length === 0 && <p data-setting="server-invites">No live invite links.</p>}
    {!!invites?.length && (
      <SettingAction
        id="server-invites"
        label="Revoke every link"
        hint="Nobody can join with an old link after this. People already here stay."
        action="Revoke all"
        destructive
        onClick={() => onRevoke()}
      />
    )}
  </SettingsSection>
);
