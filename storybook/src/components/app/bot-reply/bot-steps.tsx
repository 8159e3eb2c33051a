/** The steps of a reply: those behind the bot in one line, the one it is at below. */
import { Check, CircleAlert, Square } from 'lucide-react';
import { AnimatePresence, motion } from 'motion/react';
import type { ReactNode } from 'react';
import type { ToolStep } from '#storybook/src/components/app/bot-reply/tool-step.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  Collapsible,
  CollapsibleContent,
  CollapsibleTrigger,
} from '#storybook/src/components/ui/collapsible.tsx';
import { FoldArrow } from '#storybook/src/components/ui/fold-arrow.tsx';
import { Spinner } from '#storybook/src/components/ui/spinner.tsx';
import { useKept } from '#storybook/src/hooks/use-kept.ts';
import { useReducedMotion } from '#storybook/src/hooks/use-reduced-motion.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import { snap } from '#storybook/src/lib/motion.ts';

/**
 * Lines of output that a row shows before somebody asks for all, counted from the end.
 */
const OUTPUT_LINES = 3;

type BotStepsProps = {
  steps: readonly ToolStep[];
  /** Tells the lists of one reply apart. */
  place?: string;
};

/**
 * Splits the list in two, since only the last step can be the current one. With done, error and
 * running, the first two become a group that reads “2 steps, 1 failed” and the third gets its own
 * row. Once that one is done too, all three are in the group and nothing stands below it.
 */
export function BotSteps({ steps, place = '' }: BotStepsProps) {
  const last = steps.at(-1);
  // A stopped step stays in sight like a running one. For an empty list, at() gives undefined, so
  // nothing is current and nothing is drawn.
  const current = last?.status === 'running' || last?.status === 'stopped' ? last : undefined;
  const earlier = current ? steps.slice(0, -1) : steps;
  // Undefined when nothing is behind the bot. A single step is drawn as a plain row, at the same
  // place as the first row of a group, so both use the same names for their kept state.
  const [only] = earlier;
  return (
    <div className="grid grid-cols-1 max-w-155 text-note">
      {earlier.length > 1 ? (
        <StepGroup steps={earlier} place={place} />
      ) : (
        only && <StepRow key="earlier" step={only} place={`${place}/0`} />
      )}
      {/* A new one opens by itself, and folds once it is behind the bot. */}
      {current && (
        <StepRow key={earlier.length} step={current} place={`${place}/now ${earlier.length}`} />
      )}
    </div>
  );
}

/**
 * Folds several steps into one line with their count. Rows are keyed and named by their index,
 * which holds only as long as steps join at the end.
 */
export function StepGroup({ steps, place = '' }: BotStepsProps) {
  // The name leaves out the number of steps, so a group that somebody opened stays open while it
  // grows.
  const [open, setOpen] = useKept(`steps ${place}`, false);
  // One failure is enough to give the whole group the failed icon; with none, the line has the
  // count alone.
  const failed = steps.filter(({ status }) => status === 'error').length;
  return (
    <Collapsible open={open} onOpenChange={setOpen}>
      <Trigger status={failed ? 'error' : 'done'} folds>
        {steps.length} steps{failed > 0 && `, ${failed} failed`}
      </Trigger>
      <CollapsibleContent hiddenUntilFound>
        <div className="ms-1.75 border-s ps-4">
          {steps.map((step, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: steps only join at the end
            <StepRow key={index} step={step} place={`${place}/${index}`} />
          ))}
        </div>
      </CollapsibleContent>
    </Collapsible>
  );
}

/**
 * Draws one step with its output. The place has to differ between the rows of a reply, because it
 * names both the fold and the choice to see all lines. With two steps behind it, the current one
 * is at “/now 2”, and once it joins the group it is at “/2”.
 */
export function StepRow({ step, place = '' }: { step: ToolStep; place?: string }) {
  const { label, status, output = '' } = step;
  // A running step begins open, any other folded. The folding after it is done comes from
  // BotSteps, which gives the row a new key and place.
  const [open, setOpen] = useKept(`step ${place}`, status === 'running');
  const [all, setAll] = useKept(`output ${place}`, false);
  // Splitting an empty string would give one empty line, so it becomes no lines at all, and the
  // row then has nothing to unfold.
  const lines = output ? output.split('\n') : [];
  // Of a, b, c and d, the last three are shown until the button asks for all. A shorter output
  // comes out whole, and has no such button.
  const shown = all ? lines : lines.slice(-OUTPUT_LINES);
  return (
    <Collapsible open={open} onOpenChange={setOpen}>
      <Trigger status={status} folds={lines.length > 0}>
        {label}
      </Trigger>
      {lines.length > 0 && (
        <CollapsibleContent hiddenUntilFound>
          <div className="ms-6 mb-1 w-fit min-w-40 max-w-full rounded-md bg-muted">
            <pre className="wrap-anywhere max-h-60 overflow-y-auto whitespace-pre-wrap px-3 py-2 font-mono text-caption text-muted-foreground leading-note">
              {shown.join('\n')}
            </pre>
            {lines.length > OUTPUT_LINES && (
              <Button variant="ghost" size="xs" onClick={() => setAll(!all)} className="w-full">
                {all ? 'Show less' : `Show all ${lines.length} lines`}
              </Button>
            )}
          </div>
        </CollapsibleContent>
      )}
    </Collapsible>
  );
}

type TriggerProps = { status: ToolStep['status']; folds: boolean; children: ReactNode };

/**
 * Without anything to fold it is still a button, but a disabled one without an arrow. While a step
 * runs its words are heavier, and elements nested in them, such as the argument, keep the normal
 * weight.
 */
const Trigger = ({ status, folds, children }: TriggerProps) => (
  <CollapsibleTrigger
    disabled={!folds}
    className="flex min-h-7 max-w-full items-center gap-2.25 rounded-sm text-start text-muted-foreground enabled:hover:text-foreground"
  >
    <StepIcon status={status} />
    <span
      className={cn(
        'min-w-0 truncate',
        status === 'running' && 'font-medium text-foreground *:font-normal',
      )}
    >
      {children}
    </span>
    {folds && <FoldArrow className="size-3.75 text-current" />}
  </CollapsibleTrigger>
);

/**
 * The names matter to screen readers, as the label beside the icon doesn't always tell how a step
 * ended.
 */
const ICONS = {
  done: <Check role="img" aria-label="Done" className="size-3.75 text-success" />,
  error: <CircleAlert role="img" aria-label="Failed" className="size-3.75 text-destructive" />,
  stopped: (
    <Square role="img" aria-label="Stopped" className="size-3 fill-current text-muted-foreground" />
  ),
  running: <Spinner role="img" aria-label="Running" className="size-3.75 text-primary" />,
};

/**
 * Keyed by the status, so a change lets the old icon fade out before the new one comes in, while
 * the first icon appears without motion. The outer box has a fixed size, which keeps the label in
 * place during the swap. A status without an icon gets the spinner.
 */
export function StepIcon({ status }: { status: ToolStep['status'] }) {
  // With reduced motion the icon only fades, and doesn't grow from 0.6 of its size.
  const small = useReducedMotion() ? { opacity: 0 } : { opacity: 0, scale: 0.6 };
  return (
    <span className="grid size-3.75 shrink-0 place-items-center">
      <AnimatePresence initial={false} mode="wait">
        <motion.span
          key={status}
          initial={small}
          animate={{ opacity: 1, scale: 1 }}
          exit={{ opacity: 0 }}
          transition={snap}
          className="grid place-items-center"
        >
          {ICONS[status] ?? ICONS.running}
        </motion.span>
      </AnimatePresence>
    </span>
  );
}
