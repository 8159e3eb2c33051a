/*
 * Shows a poll whose answers are buttons, and counts a press at once without waiting for the
 * backend. The press is kept beside the record it was made on, and the shown poll is worked out
 * from the two on each render. A new record from the parent therefore replaces the guess by
 * itself, and a failed vote withdraws it. Ending the poll is a separate button that needs two
 * presses.
 */
import { Check } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { PollRecord } from '#backend/records/message.ts';
import { pick } from '#storybook/src/components/app/poll/poll-form.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

type PollProps = {
  poll: PollRecord;
  /** Fails when the vote didn't count, which is told elsewhere. */
  onVote?: ((answer: number) => Promise<unknown>) | undefined;
  /**
   * Without it, or once the poll is closed, there is no button to end it.
   */
  onClose?: (() => Promise<unknown>) | undefined;
};

/** The answers to a question, to vote on by a press. */
export function Poll({ poll: record, onVote, onClose }: PollProps) {
  // Shown until the backend has another word on it.
  const [vote, setVote] = useState<{ on: PollRecord; answer: number }>();
  // Compares by identity: a new record object drops the guess, so a vote that the backend has
  // already counted isn't added twice. The parent must keep passing the same object while nothing
  // has changed, or the guess disappears early.
  const poll = vote?.on === record ? pick(record, vote.answer) : record;
  const { answers, multi, voters, closed } = poll;
  const open = !!onVote && !closed;
  // Counts and shares stay hidden until the person has voted or the poll is closed. As this reads
  // the foreseen poll, they appear with the press itself.
  const results = closed || answers.some(({ mine }) => mine);
  // Adds up votes, not voters. Where several answers are allowed, one voter may add more than one.
  const total = answers.reduce((sum, { count }) => sum + count, 0);

  const cast = async (answer: number) => {
    // A fresh object for each press, so that the failure below can tell its own vote from a later
    // one.
    const mine = { on: record, answer };
    setVote(mine);
    // When a first vote fails after a second was cast, `now` is the second one and stays. Only the
    // failed press itself is taken back, which shows the record again.
    await onVote?.(answer).catch(() => setVote((now) => (now === mine ? undefined : now)));
  };
  return (
    <fieldset
      aria-label="Poll"
      data-agent-confirm="Votes here as you"
      className="inset-ring inset-ring-border grid grid-cols-1 w-100 max-w-full gap-1.5 rounded-xl bg-card p-3 text-note"
    >
      <p className="text-caption text-muted-foreground">{hintOf(closed, multi, !!onVote)}</p>
      {answers.map(({ text, count, mine }, index) => {
        // Without votes the division would give NaN, hence the 0. Counts of 3 and 2 give 60% and
        // 40%; because of rounding, three equal answers show 33% each and don't add up to 100.
        const share = total ? Math.round((count / total) * 100) : 0;
        return (
          <button
            // biome-ignore lint/suspicious/noArrayIndexKey: answers keep their places
            key={index}
            type="button"
            aria-pressed={mine}
            disabled={!open}
            onClick={() => void cast(index)}
            className={cn(
              'inset-ring relative flex min-h-9 items-center gap-2 overflow-hidden rounded-md px-3 py-1.5 text-start text-body transition-colors enabled:hover:bg-accent',
              mine ? 'inset-ring-primary-line' : 'inset-ring-edge',
            )}
          >
            {results && (
              <span
                aria-hidden="true"
                data-slot="poll-share"
                style={{ width: `${share}%` }}
                className="absolute inset-y-0 start-0 bg-primary-soft transition-[width] duration-300 starting:w-0! motion-reduce:transition-none"
              />
            )}
            {mine && <Check className="relative text-primary" />}
            <span dir="auto" className="wrap-anywhere relative min-w-0">
              {text}
            </span>
            {results && (
              <span className="relative ms-auto shrink-0 text-muted-foreground text-note tabular-nums">
                {count} · {share}%
              </span>
            )}
          </button>
        );
      })}
      <div className="wrap-anywhere flex min-h-6 flex-wrap items-center justify-between gap-2 text-caption text-muted-foreground">
        <span className="min-w-0 tabular-nums">
          {voters} {voters === 1 ? 'vote' : 'votes'}
          {open && !results && ' · Vote to see the results'}
        </span>
        {onClose && !closed && <EndPoll onEnd={onClose} />}
      </div>
    </fieldset>
  );
}

/**
 * The order matters: a closed poll says that it ended, even where no vote could be cast anyway.
 */
function hintOf(closed: boolean, multi: boolean, canVote: boolean): string {
  if (closed) return 'Poll ended';
  if (!canVote) return 'Saved poll';
  return multi ? 'Pick any' : 'Pick one';
}

const ARMED_MS = 3_000;

/** Asks in its own place, by a second press. */
function EndPoll({ onEnd }: { onEnd: () => Promise<unknown> }) {
  // Goes from idle to armed to ending. Both the time limit and a failed attempt lead back to idle.
  const [state, setState] = useState<'idle' | 'armed' | 'ending'>('idle');
  useEffect(() => {
    if (state !== 'armed') return;
    const timer = setTimeout(() => setState('idle'), ARMED_MS);
    // Leaving the armed state clears the timer. Otherwise it could fire after the second press and
    // set the button back to idle while the poll is still being ended.
    return () => clearTimeout(timer);
  }, [state]);

  const press = async () => {
    // The first press only arms the button; the call goes out with a second one within three
    // seconds.
    if (state === 'idle') {
      setState('armed');
      return;
    }
    setState('ending');
    // After a failure two presses are needed again. After success the button stays disabled until
    // the closed record arrives and the poll no longer renders it.
    await onEnd().catch(() => setState('idle'));
  };
  const labels = { idle: 'End poll', armed: 'Click again to end', ending: 'Ending…' };
  return (
    <Button
      variant="ghost"
      size="xs"
      data-agent-confirm="Ends this poll for everybody"
      disabled={state === 'ending'}
      onClick={() => void press()}
      className={cn(state === 'armed' && 'text-destructive')}
    >
      {labels[state]}
    </Button>
  );
}
