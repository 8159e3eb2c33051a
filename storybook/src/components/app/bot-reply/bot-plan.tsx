/*
 * Draws a plan as a list of steps under a count and a bar, which both come from the steps marked
 * done. Nothing is stored here: the caller passes the whole list again as the bot gets on. Each
 * step's status, together with whether the bot is working, picks the mark beside it.
 */
import { Check, Circle } from 'lucide-react';
import { AnimatePresence, motion } from 'motion/react';
import { Spinner } from '#storybook/src/components/ui/spinner.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { snap } from '#storybook/src/lib/motion.ts';

export type PlanStep = { text: string; status: 'done' | 'active' | 'pending' };

type BotPlanProps = {
  /**
   * Rows are matched by place, so new steps fit best at the end; one put in the middle would make
   * the rows after it change their text and marks.
   */
  steps: readonly PlanStep[];
  /** The bot is at it now. */
  working?: boolean;
};

/** What a bot is going to do, ticked off as it goes. */
export function BotPlan({ steps, working = true }: BotPlanProps) {
  const done = steps.filter(({ status }) => status === 'done').length;
  // Two of five done give 40. Without the check an empty plan would divide 0 by 0 and give a width
  // of NaN%.
  const share = steps.length ? (done / steps.length) * 100 : 0;
  return (
    <section className="inset-ring inset-ring-border w-115 max-w-full rounded-xl bg-card px-4 py-3">
      <h3 className="font-semibold text-note tabular-nums">
        Plan · {done} of {steps.length} done
      </h3>
      <div
        aria-hidden="true"
        className="mt-2.25 mb-2 h-1 overflow-hidden rounded-full bg-accent-strong"
      >
        <div
          style={{ width: `${share}%` }}
          className="h-full rounded-full bg-online transition-[width] duration-300 motion-reduce:transition-none"
        />
      </div>
      <ol>
        {steps.map(({ text, status }, index) => {
          // Once the bot has stopped, a step left active gets the empty circle, so no spinner
          // turns for work that isn't going on.
          const active = working && status === 'active';
          return (
            <li
              // biome-ignore lint/suspicious/noArrayIndexKey: two steps may read alike
              key={index}
              className={cn(
                'flex items-start gap-2.5 py-1 transition-colors duration-300',
                status === 'done' && 'text-muted-foreground',
                active && 'font-medium',
              )}
            >
              <Mark status={status === 'done' ? 'done' : active ? 'active' : 'pending'} />
              <span dir="auto" className="wrap-anywhere min-w-0">
                {text}
              </span>
            </li>
          );
        })}
      </ol>
    </section>
  );
}

const MARKS = {
  done: <Check role="img" aria-label="Done" className="size-3.75 text-success" />,
  active: <Spinner role="img" aria-label="In progress" className="size-3.75 text-primary" />,
  pending: (
    <Circle role="img" aria-label="Not started" className="size-3.75 text-muted-foreground" />
  ),
};

/**
 * The key makes a new status a new element, so the old mark fades out while the new one comes in.
 * Both share one grid cell and overlap instead of standing side by side. With initial set to
 * false, the marks of the first render appear without the animation.
 */
const Mark = ({ status }: { status: PlanStep['status'] }) => (
  <span className="relative grid h-5 w-3.75 shrink-0 place-items-center *:col-start-1 *:row-start-1">
    <AnimatePresence initial={false}>
      <motion.span
        key={status}
        initial={{ opacity: 0, scale: 0.4 }}
        animate={{ opacity: 1, scale: 1 }}
        exit={{ opacity: 0, scale: 0.4 }}
        transition={snap}
      >
        {MARKS[status]}
      </motion.span>
    </AnimatePresence>
  </span>
);
