/*
 * Renders a bot's steps as a log, each with its output below it. Missing steps give the loading
 * line, and an empty list gives a notice unless the bot is at work. The log element is connected
 * to the stick-to-bottom helper through its ref. A spinner marks a step that is running; between
 * steps, Thinking stands at the end for as long as the bot works.
 */
import { SquareTerminal } from 'lucide-react';
import { memo, useState } from 'react';
import type { BotStep } from '#backend/records/bot.ts';
import { Loading, Nothing } from '#storybook/src/components/app/bot-computer/panes.tsx';
import { Thinking } from '#storybook/src/components/app/bot-reply/status-lines.tsx';
import { Spinner } from '#storybook/src/components/ui/spinner.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { createStickToBottom } from '#weftkit/core/foundation/lists/stick-to-bottom.ts';

/** What a tool did, as it stands before its object. Any other goes by its own name. */
const VERBS = new Map([
  ['read', 'read'],
  ['write', 'wrote'],
  ['edit', 'edited'],
  ['delete', 'deleted'],
  ['ls', 'listed'],
  ['find', 'searched'],
  ['grep', 'searched'],
  ['preview', 'served'],
]);

type TerminalProps = {
  /** Nothing while they are being loaded. */
  readonly steps: readonly BotStep[] | undefined;
  readonly working: boolean;
};

/** What a bot ran, with the newest at the end. */
export function Terminal({ steps, working }: TerminalProps) {
  // Held in state so that the ref stays the same function. A new one at each render would make
  // React detach the log and connect it again each time.
  const [follow] = useState(() => {
    const { connect } = createStickToBottom();
    return (log: HTMLElement | null) => (log ? connect(log) : undefined);
  });
  if (!steps) return <Loading />;
  // With no steps yet but work under way, the log is drawn with Thinking alone, as there is no
  // last step that could be running.
  if (!steps.length && !working) {
    return (
      <Nothing
        icon={<SquareTerminal />}
        title="Nothing run yet"
        text="Commands it runs and their output show up here as it works."
      />
    );
  }
  return (
    <div
      ref={follow}
      role="log"
      aria-label="Terminal"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it is read by scrolling
      tabIndex={0}
      dir="ltr"
      className="focus-visible:-outline-offset-2 h-full overflow-y-auto overscroll-contain rounded-[inherit] bg-muted px-4 py-5 font-mono text-note leading-5 md:px-6"
    >
      {steps.map((step) => (
        <TerminalStep key={step.id} step={step} />
      ))}
      {working && steps.at(-1)?.status !== 'running' && (
        <div className="mt-1.75">
          <Thinking />
        </div>
      )}
    </div>
  );
}

/** Each new one draws only itself. */
export const TerminalStep = memo(function TerminalStep({ step }: { step: BotStep }) {
  // The memo compares the step object, so a change in status or output shows only when it comes as
  // a new object.
  const { tool, arg, status, output } = step;
  // Only exec reads like a prompt, with a dollar sign and the bare command. Otherwise the verb
  // goes first, so write with a.ts reads "wrote a.ts".
  const isCommand = tool === 'exec';
  return (
    <div className="not-first:mt-1.75">
      <div className={cn('flex gap-2.5', !isCommand && 'text-muted-foreground')}>
        <span aria-hidden="true" className={cn('w-2 select-none', isCommand && 'text-primary')}>
          {isCommand ? '$' : '›'}
        </span>
        <span className="min-w-0 flex-1 whitespace-pre-wrap break-all">
          {isCommand ? arg : `${VERBS.get(tool) ?? tool} ${arg}`}
        </span>
        {status === 'running' && (
          <Spinner aria-label="Running" className="mt-0.75 size-3.5 text-primary" />
        )}
      </div>
      {output && (
        <pre
          className={cn(
            'whitespace-pre-wrap break-all ps-4.5 font-mono',
            status === 'error' ? 'text-destructive' : 'text-muted-foreground',
          )}
        >
          {output}
        </pre>
      )}
      {status === 'stopped' && (
        <div className="ps-4.5 text-muted-foreground">Stopped before it finished</div>
      )}
    </div>
  );
});
