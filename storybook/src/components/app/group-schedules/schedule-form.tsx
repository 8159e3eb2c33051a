/** Writes a request to a group's bot, and when it is to go out. */
import { useId } from 'react';
import type { GroupSchedules } from '#backend/records/schedule.ts';
import { resolveGroupSchedule, type ScheduleTime } from '#common/schedule-time.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Checkbox } from '#storybook/src/components/ui/checkbox.tsx';
import { Field, FieldDescription, FieldLabel } from '#storybook/src/components/ui/field.tsx';
import { DATE_FOCUS } from '#storybook/src/components/ui/field-look.ts';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { Label } from '#storybook/src/components/ui/label.tsx';
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from '#storybook/src/components/ui/select.tsx';
import { Textarea } from '#storybook/src/components/ui/textarea.tsx';
import { useNow } from '#storybook/src/hooks/use-now.ts';

/**
 * Holds the fields as they were typed, so it may be half filled or wrong at any moment. `readTime`
 * and `isWhole` decide whether it can be sent.
 */
export type ScheduleDraft = {
  /**
   * May name a bot that is no longer in the list. The form then treats it as no choice.
   */
  readonly botId: string;
  readonly text: string;
  /** As "2026-03-09T09:30", in that zone. */
  readonly localDateTime: string;
  /**
   * Free text from an input, so it can be any string until `resolveGroupSchedule` has accepted it.
   */
  readonly timeZone: string;
  readonly daily: boolean;
};

/**
 * A function rather than a constant, so the zone is read from the browser when a draft is begun.
 * The rest starts empty, which keeps the form from being sent.
 */
export const emptyDraft = (): ScheduleDraft => ({
  botId: '',
  text: '',
  localDateTime: '',
  timeZone: new Intl.DateTimeFormat().resolvedOptions().timeZone,
  daily: false,
});

/**
 * The caller owns the draft. The form keeps no copy and shows what it is given.
 */
type ScheduleFormProps = {
  readonly bots: GroupSchedules['bots'];
  readonly draft: ScheduleDraft;
  readonly busy: boolean;
  /**
   * Carries just the field that changed, such as `{ daily: true }`. The caller has to merge it
   * into the draft, or the other fields would be lost.
   */
  readonly onChange: (change: Partial<ScheduleDraft>) => void;
  readonly onSubmit: () => void;
  /** Empties the request, for another one. */
  readonly onNew: () => void;
};

/**
 * Each edit goes up through `onChange` and comes back as a new `draft`, from which the time, its
 * message and the state of the submit button are worked out again. Nothing derived is stored, so
 * they can't drift apart.
 */
export function ScheduleForm({ bots, draft, busy, onChange, onSubmit, onNew }: ScheduleFormProps) {
  // These are element ids: `daily` names the checkbox, while the choice itself is `draft.daily`.
  // Both the date and the zone input point at `timeHint`, since one message covers the two
  // together.
  const [daily, dailyHint, timeHint] = [useId(), useId(), useId()];
  // A time that has just passed says so by itself.
  const time = readTime(draft, useNow(1_000));
  // The bots can change while a draft is open. When the chosen one is gone, the select gets an
  // empty value and shows its placeholder, and sending is blocked.
  const isBotThere = bots.some(({ id }) => id === draft.botId);
  // Asks for a resolved time, a bot from the list and a request with more than spaces. `'at' in
  // time` tells a resolved time from a problem; a date not yet chosen stops at the first check and
  // leaves undefined here, which serves as false.
  const isWhole = time && 'at' in time && isBotThere && draft.text.trim() !== '';
  // `noValidate` turns off the browser's own bubbles, so trouble with the time is told in the
  // status line below. The `required` marks still reach assistive technology.
  return (
    <form
      noValidate
      onSubmit={(event) => {
        // Comes before the check, so that even a refused submit doesn't make the browser load a
        // new page.
        event.preventDefault();
        // Checked here as well as on the button, so a submit event raised in another way can't
        // send an incomplete draft or send one twice during saving.
        if (isWhole && !busy) onSubmit();
      }}
      className="flex min-w-0 flex-col gap-3.5"
    >
      <Field>
        <FieldLabel>Bot</FieldLabel>
        <Select
          required
          disabled={busy}
          value={isBotThere ? draft.botId : ''}
          onValueChange={(botId) => onChange({ botId })}
        >
          <SelectTrigger autoFocus>
            <SelectValue placeholder="Choose a group bot" />
          </SelectTrigger>
          <SelectContent position="popper">
            {bots.map(({ id, name }) => (
              <SelectItem key={id} value={id}>
                {name}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      </Field>
      <Field>
        <FieldLabel>Request</FieldLabel>
        <Textarea
          required
          disabled={busy}
          maxLength={16_000}
          value={draft.text}
          onValueChange={(text) => onChange({ text })}
          className="max-h-60 overflow-y-auto"
        />
      </Field>
      <div className="flex min-w-0 flex-wrap gap-3 *:min-w-44 *:flex-1">
        <Field>
          <FieldLabel>Date and time</FieldLabel>
          <Input
            type="datetime-local"
            required
            disabled={busy}
            aria-describedby={timeHint}
            className={DATE_FOCUS}
            value={draft.localDateTime}
            onValueChange={(localDateTime) => onChange({ localDateTime })}
          />
        </Field>
        <Field>
          <FieldLabel>Time zone</FieldLabel>
          <Input
            required
            disabled={busy}
            maxLength={100}
            dir="ltr"
            placeholder="America/Chicago"
            spellCheck={false}
            aria-describedby={timeHint}
            value={draft.timeZone}
            onValueChange={(timeZone) => onChange({ timeZone })}
          />
        </Field>
      </div>
      <div className="flex items-start gap-2.5">
        <Checkbox
          id={daily}
          disabled={busy}
          aria-describedby={draft.daily ? dailyHint : undefined}
          checked={draft.daily}
          onCheckedChange={(on) => onChange({ daily: on })}
        />
        <div className="min-w-0 flex-1">
          <Label htmlFor={daily} className="wrap-anywhere">
            Repeat daily at this local time
          </Label>
          {draft.daily && (
            <FieldDescription id={dailyHint}>
              Daily in this zone. Skipped or repeated clock-change times, occurrences over 15
              minutes late and days when this bot has active or queued work are skipped. Missed days
              are never replayed. Cancel stops the entire series.
            </FieldDescription>
          )}
        </div>
      </div>
      <p id={timeHint} role="status" className="wrap-anywhere text-muted-foreground text-note">
        {wordsFor(time, draft.daily)}
      </p>
      <div className="flex flex-wrap gap-2">
        <Button
          type="submit"
          data-agent-confirm="Sends this request to the bot at that time, as you"
          disabled={!isWhole || busy}
          focusableWhenDisabled={busy}
        >
          {busy ? 'Saving…' : draft.daily ? 'Schedule daily request' : 'Schedule request'}
        </Button>
        <Button variant="ghost" disabled={busy} onClick={() => onNew()}>
          New request
        </Button>
      </div>
    </form>
  );
}

/**
 * Three cases: undefined while no date is chosen, a problem to show, or a resolved time. Callers
 * tell the last two apart by their keys, `problem` and `at`.
 */
type Read = ScheduleTime | { readonly problem: string } | undefined;

/**
 * Turns the draft into a time or into words about what is wrong. `now` comes from a clock that
 * ticks each second, so a draft nobody touches is still judged afresh.
 */
function readTime({ localDateTime, timeZone }: ScheduleDraft, now: number): Read {
  // Nobody has done anything wrong yet.
  if (!localDateTime) return undefined;
  // A refusal arrives as a thrown error. It has to be caught here because this runs while
  // rendering, where an escaping error would take the form off the screen.
  try {
    return resolveGroupSchedule(localDateTime, timeZone, now);
  } catch (failure) {
    // False when something other than an Error was thrown, and an empty string when the Error has
    // no message. The `||` below covers both with the general text.
    const said = failure instanceof Error && failure.message;
    return { problem: said || 'Choose a valid date, time and zone.' };
  }
}

/**
 * Gives the status line for each case of `Read`. A resolved time labelled "Mon 09:30" reads "Runs
 * once: Mon 09:30", or "First occurrence: Mon 09:30" when it repeats.
 */
function wordsFor(time: Read, daily: boolean): string {
  // Has to come first: `in` throws on undefined.
  if (!time) {
    return 'Choose a date, time and IANA time zone. Skipped or repeated clock-change times are rejected.';
  }
  if ('problem' in time) return time.problem;
  return `${daily ? 'First occurrence' : 'Runs once'}: ${time.label}`;
}
