/*
 * Lists routines, each with its text, a line on when it runs and how it last went, and buttons to
 * pause or resume and to delete it. The component keeps no state: a press only calls the parent,
 * and the row changes when new routines come in.
 */
import type { BotRoutine } from '#backend/records/bot.ts';
import { ProfileSection } from '#storybook/src/components/app/people/profile-card.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { time } from '#storybook/src/lib/format-time.ts';

type BotRoutinesProps = {
  readonly routines: readonly BotRoutine[];
  /**
   * The second argument is the state that is wanted, not the present one: a running routine sends
   * true, a paused one false.
   */
  readonly onPause?: ((id: string, paused: boolean) => Promise<unknown>) | undefined;
  readonly onDelete?: ((id: string) => Promise<unknown>) | undefined;
};

/** What a bot does each day. */
export const BotRoutines = ({ routines, onPause, onDelete }: BotRoutinesProps) => (
  <ProfileSection label="Routines" className="*:last:w-full">
    <ul className="grid grid-cols-1 gap-2">
      {routines.map((routine) => (
        <li key={routine.id}>
          <span
            dir="auto"
            title={routine.text}
            // It may be from a private talk.
            data-agent-hidden=""
            className="line-clamp-2"
          >
            {routine.text}
          </span>
          <div className="-me-2 flex items-center">
            <span className="min-w-0 flex-1 text-caption text-muted-foreground">
              {routineTime(routine)}
              {routineLast(routine)}
            </span>
            {onPause && (
              <Button
                variant="ghost"
                size="xs"
                data-agent-confirm={`${routine.paused ? 'Resumes' : 'Pauses'} this routine`}
                onClick={() => onPause(routine.id, !routine.paused)}
              >
                {routine.paused ? 'Resume' : 'Pause'}
              </Button>
            )}
            {onDelete && (
              <Button
                variant="ghost"
                size="xs"
                data-agent-confirm="Deletes this routine"
                onClick={() => onDelete(routine.id)}
              >
                Delete
              </Button>
            )}
          </div>
        </li>
      ))}
    </ul>
  </ProfileSection>
);

/**
 * Paused is checked first, so a paused routine shows no time even where nextAt is set. Without
 * nextAt the stored time and zone are used: "09:00" and "Europe/Paris" give "Every day at 09:00
 * Europe/Paris".
 */
export function routineTime({ paused, nextAt, time: at, timeZone }: BotRoutine): string {
  if (paused) return 'Paused';
  return `Every day at ${nextAt === undefined ? `${at} ${timeZone}` : time(nextAt)}`;
}

/**
 * Brings its own separator, because it is printed right after routineTime, and gives an empty text
 * where there is no last run.
 */
export function routineLast({ last }: BotRoutine): string {
  if (!last) return '';
  if (last === 'Ran') return ' · Ran last time';
  // Only a leading "Skipped" is reworded: "Skipped: busy" becomes " · Skipped last time: busy".
  // Other texts stay as they are.
  return ` · ${last.replace(/^Skipped/, 'Skipped last time')}`;
}
