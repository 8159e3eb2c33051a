/*
 * Renders sample states of the bot reply components from fixed data, as a map from a title to a
 * function that returns JSX. Nothing is built until one of those functions is called, and each
 * call starts from the same literals. Handlers are stubs, so a click reaches no server and the
 * states change only if a component keeps its own. Raw tool steps pass through toStep before
 * BotSteps gets them, while the plan takes its steps as they are.
 */
import { ApprovalCard } from '#storybook/src/components/app/bot-reply/approval-card.tsx';
import {
  BotError,
  PlanNotice,
  StopButton,
  UndoButton,
} from '#storybook/src/components/app/bot-reply/bot-notices.tsx';
import { BotPlan } from '#storybook/src/components/app/bot-reply/bot-plan.tsx';
import { BotProfileSummary } from '#storybook/src/components/app/bot-reply/bot-profile-summary.tsx';
import { BotSteps } from '#storybook/src/components/app/bot-reply/bot-steps.tsx';
import { PreviewCard } from '#storybook/src/components/app/bot-reply/preview-card.tsx';
import { BotStatusLine, Thinking } from '#storybook/src/components/app/bot-reply/status-lines.tsx';
import { toStep } from '#storybook/src/components/app/bot-reply/tool-step.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import type { Examples } from '#storybook/widgets/example.ts';

/**
 * Fits the callbacks whose result doesn't matter here, such as retry, undo and wake. It returns
 * undefined at once, so a caller has nothing to wait for.
 */
const nothing = () => {};
/**
 * The executor ignores resolve and reject, so the promise never settles and whatever awaits it
 * stays waiting. The first approval card gets it as onDecide, which means a decision made there
 * never completes. Swapping in the empty handler above would end the wait at once.
 */
const never = () => new Promise(() => {});

/**
 * Several entries put variants of one component side by side, so the props that differ are the
 * point. Of the two pending approvals, one can be decided, while the other has no onDecide and
 * names who it waits for instead. Of the four previews, only the stopped one gets onWake. The
 * running step holds four lines of output joined by newlines.
 */
export const examples: Examples = {
  "A bot's plan and steps": () => (
    <div className="grid grid-cols-1 gap-2">
      <BotPlan
        steps={[
          { text: 'Find what is overdue', status: 'done' },
          { text: 'Write to the four borrowers', status: 'done' },
          { text: 'Print labels for the plane shelf', status: 'active' },
          { text: 'Bring the tool list up to date', status: 'pending' },
        ]}
      />
      <BotSteps
        steps={[
          toStep({ type: 'step', tool: 'read', arg: 'tools.csv', status: 'done' }),
          toStep({ type: 'step', tool: 'grep', arg: 'due <', status: 'error', output: 'No match' }),
          toStep({
            type: 'step',
            tool: 'exec',
            arg: 'labels --shelf planes',
            status: 'running',
            output:
              'No. 3\nNo. 4   smoothing plane   A1\nNo. 5   jack plane   A2\nNo. 7   jointer   A3',
          }),
        ]}
      />
    </div>
  ),
  'What a bot waits for': () => (
    <div className="grid grid-cols-1 gap-3">
      <ApprovalCard
        bot="Pip"
        what="Print the labels"
        command="lp -d label-printer planes.pdf"
        why="It uses 12 of the 40 labels that are left on the roll."
        status="pending"
        onDecide={never}
      />
      <ApprovalCard
        bot="Pip"
        what="Empty the list"
        status="pending"
        unasked
        waiting="Maud or Joe"
      />
      <ApprovalCard bot="Pip" what="Empty the list" status="approved" by="Maud" />
    </div>
  ),
  'How a reply ends': () => (
    <div className="grid grid-cols-1 justify-items-start gap-2.5">
      <Thinking />
      <BotStatusLine working>Undoing changes</BotStatusLine>
      <PlanNotice ai sandbox onOpenPlan={nothing} />
      <PlanNotice low onOpenPlan={nothing} />
      <BotError message="The model is busy." onRetry={nothing} onOpenPlan={nothing} />
      <BotError
        message="The sandbox ended before the labels were printed, and the roll is nearly empty."
        next="Put a new roll in first."
        onRetry={nothing}
      />
      <div className="flex max-w-full flex-wrap gap-2">
        <StopButton onStop={nothing} />
        <UndoButton onUndo={nothing} />
      </div>
    </div>
  ),
  'A new bot': () => (
    <BotProfileSummary
      name="Fern"
      face="leaf"
      job="Reminds whoever waters next."
      tone="Kind and short"
      place="#watering-rota"
    >
      <Button size="sm">Make it</Button>
      <Button size="sm" variant="outline">
        Try it
      </Button>
    </BotProfileSummary>
  ),
  'The app of a bot': () => (
    <div className="grid grid-cols-1 gap-3">
      <PreviewCard title="Tool list" url="https://a.test/app" state="live" iframe={false} />
      <PreviewCard title="Tool list" url="https://a.test/app" state="starting" />
      <PreviewCard title="Tool list" url="https://a.test/app" state="stopped" onWake={nothing} />
      <PreviewCard title="Tool list" url="https://a.test/app" state="gone" />
    </div>
  ),
};
