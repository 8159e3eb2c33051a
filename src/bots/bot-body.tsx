/** A bot's reply, part by part, with all that is to say of the whole. */
import { type ReactNode, use, useState } from 'react';
import { type BotReply, isWorking, type ReplyPart } from '#backend/records/bot-reply.ts';
import { HeldStep } from '#src/bots/held-step.tsx';
import { type ReplyBlock, replyBlocks } from '#src/bots/reply-blocks.ts';
import { StartedThreads } from '#src/bots/started-threads.tsx';
import { LineText } from '#src/chat/view/mention-pattern.tsx';
import { appTarget } from '#src/references/app-target.ts';
import { usePlace } from '#src/workspace/place.ts';
import {
  BotError,
  PlanNotice,
  UndoButton,
} from '#storybook/src/components/app/bot-reply/bot-notices.tsx';
import { BotPlan } from '#storybook/src/components/app/bot-reply/bot-plan.tsx';
import { BotProfileSummary } from '#storybook/src/components/app/bot-reply/bot-profile-summary.tsx';
import { BotSteps } from '#storybook/src/components/app/bot-reply/bot-steps.tsx';
import { PreviewCard } from '#storybook/src/components/app/bot-reply/preview-card.tsx';
import { BotStatusLine, Thinking } from '#storybook/src/components/app/bot-reply/status-lines.tsx';
import { SteadyAnswers } from '#storybook/src/components/app/steady-answers.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { useIsMobile } from '#storybook/src/hooks/use-is-mobile.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';
import { AppOpen, MessageNavigation } from '#storybook/src/lib/message-text/contexts.ts';

/**
 * The program's own scheme, which OPENABLE admits beside the web's.
 */
const PLAN_SETTINGS = 'plenora://settings/plan';

type BotBodyProps = {
  messageId: string;
  reply: BotReply;
  overPlan?: ChatLine['overPlan'];
  bot: string;
  /** Who has to decide a held step, where that isn't the person. */
  waiting?: string | undefined;
  /** The person may try what it built. */
  mayPreview?: boolean | undefined;
  /**
   * The button for it appears only once the reply is no longer being worked on.
   */
  onUndo?: (() => Promise<unknown>) | undefined;
  /**
   * Not offered where a cap ended the reply; the way to the plan takes its place.
   */
  onRetry?: (() => Promise<unknown>) | undefined;
  onDecide?: ((key: string, approve: boolean) => Promise<unknown>) | undefined;
  /** Sends a text as the person. */
  onSay?: ((text: string) => void) | undefined;
  /** The person wants to say what should be different. */
  onChange?: (() => void) | undefined;
};

/**
 * Turns the reply's parts into blocks, draws each through Block, and puts below them what concerns
 * the whole: the model, the plan, an error, who stopped it and the state of an undo. While the
 * reply is being worked on and has no block yet, a thinking line fills the gap.
 */
export function BotBody(props: BotBodyProps) {
  const { reply, overPlan, bot, onUndo, onRetry } = props;
  const { status, routing, error, cap, stopped, undo } = reply;
  const active = isWorking(reply);
  const me = usePlace((place) => place.me);
  const blocks = replyBlocks(reply, me);
  // Remembers whether this reply was ever seen at work, and never goes back to false while
  // mounted. A reply that fails before the person's eyes is thus told from one that had already
  // failed when it was mounted, which BotError gets as past. It is set while rendering, so React
  // renders again at once without an effect; the check on the old value keeps that from looping.
  const [wasActive, setWasActive] = useState(active);
  if (active && !wasActive) setWasActive(true);
  return (
    // A reply isn't read out piece by piece; that it is finished is told.
    <div aria-live="off" className="grid grid-cols-1 justify-items-start gap-2">
      {active && !blocks.length && (
        <div className="transition-opacity duration-200 starting:opacity-0">
          <Thinking />
        </div>
      )}
      {blocks.map((block, index) => (
        <div
          // biome-ignore lint/suspicious/noArrayIndexKey: parts only join at the end
          key={index}
          className={cn(
            'max-w-full',
            // A card keeps its distance from the name above it, as lines of text do by themselves.
            !TEXTUAL.includes(block.type) && 'first:mt-1',
            active &&
              'motion-safe:starting:translate-y-1 transition-[opacity,translate] starting:opacity-0 duration-200',
          )}
        >
          <Block
            {...props}
            block={block}
            place={`${index}`}
            active={active}
            isLast={index === blocks.length - 1}
            isLastProfile={block === blocks.findLast(({ type }) => type === 'profile')}
          />
        </div>
      ))}
      {routing && (
        <p title={routing.reason} className="text-caption text-muted-foreground">
          {routing.model.split('/').at(-1)}
          {routing.fallback && ' · Fallback'}
        </p>
      )}
      {overPlan && !active && <PlanNotice {...overPlan} onOpenPlan={openPlan} />}
      {status === 'error' && (
        <BotError
          message={error || 'Something went wrong.'}
          isPast={!wasActive}
          onOpenPlan={cap ? openPlan : undefined}
          onRetry={cap ? undefined : onRetry}
        />
      )}
      {!active && stopped && (
        <BotStatusLine>
          {stopped.by} stopped {bot}
        </BotStatusLine>
      )}
      {!active && onUndo && <UndoButton onUndo={onUndo} />}
      {undo === 'undoing' && <BotStatusLine working>Undoing changes</BotStatusLine>}
      {undo === 'done' && <BotStatusLine>Changes undone</BotStatusLine>}
    </div>
  );
}

/**
 * Blocks of these types get no extra margin when they come first. The list may stand below BotBody
 * because it is read only when that renders.
 */
const TEXTUAL: ReplyBlock['type'][] = ['text', 'steps', 'started'];

type BlockProps = BotBodyProps & {
  block: ReplyBlock;
  /**
   * The block's index as text, such as "0" for the first. It stays the same as long as parts only
   * join at the end.
   */
  place: string;
  active: boolean;
  /**
   * Counts blocks of all types, so a text loses its caret as soon as anything follows it.
   */
  isLast: boolean;
  /**
   * Counts profiles only: a text after the last profile doesn't take this from it.
   */
  isLastProfile: boolean;
};

/**
 * Picks the view by the block's type. Held steps and profiles get all the props, since they need
 * the callbacks for deciding and answering; the others get only what they show.
 */
function Block(props: BlockProps): ReactNode {
  const { block, active, isLast, place, mayPreview } = props;
  // Only the preview uses this, but a hook must be called in the same order on each render, so it
  // can't move into its case.
  const narrow = useIsMobile();
  switch (block.type) {
    case 'text':
      return <LineText text={block.text} caret={active && isLast} />;
    case 'steps':
      return <BotSteps steps={block.steps} place={place} />;
    case 'started':
      return <StartedThreads threads={block.threads} />;
    case 'plan':
      return <BotPlan steps={block.steps} working={active} />;
    case 'approval':
      return <HeldStep {...props} part={block} />;
    case 'profile':
      return <Profile {...props} part={block} />;
    case 'open':
      return <OpenButton {...block} />;
    case 'preview':
      // That a preview is gone outweighs the permission to try it: a gone one is "gone" even where
      // mayPreview is true, and without the permission the rest are "barred". On a narrow screen
      // the card is told not to use a frame.
      return (
        <PreviewCard
          title={block.title}
          url={block.url}
          state={block.gone ? 'gone' : mayPreview ? 'live' : 'barred'}
          iframe={!narrow}
        />
      );
  }
}

/**
 * With "noopener" the opened page gets no handle on this window.
 */
const openPlan = () => void window.open(PLAN_SETTINGS, '_blank', 'noopener');

/** Bots name the address: only the web and our own links are opened. */
const OPENABLE = /^(?:https?|plenora):/i;

/**
 * Gives a button only for a link that leads somewhere, and nothing otherwise, so a reply can't
 * show a button without effect.
 */
function OpenButton({ label, link }: { label: string; link: string }) {
  const openApp = use(AppOpen);
  // "app:members" gives "members", and a bare "app:" gives an empty string. That is still not
  // undefined, so it is judged as an app target and can't fall through to window.open.
  const target = link.startsWith('app:') ? link.slice('app:'.length) : undefined;
  // An address must match the allowed schemes. An app target must be known, and something above
  // must provide AppOpen to open it.
  const leads = target === undefined ? OPENABLE.test(link) : openApp && appTarget(target);
  if (!leads) return null;
  const open = () => {
    if (target === undefined) window.open(link, '_blank', 'noopener');
    else openApp?.(target);
  };
  return (
    <Button
      variant="outline"
      size="sm"
      // A bot wrote it, and it may lead out of the program or make a link that lets people in.
      data-agent-confirm={`Opens ${target === undefined ? link : label}`}
      onClick={open}
    >
      Open {label}
    </Button>
  );
}

type ProfileProps = BlockProps & { part: Extract<ReplyPart, { type: 'profile' }> };

/**
 * Shows the bot's profile, with answers below it while it is a draft, or else that it is made and,
 * where possible, a way to its channel.
 */
function Profile({ part, active, isLastProfile, onSay, onChange }: ProfileProps) {
  const navigate = use(MessageNavigation);
  const { name, face, job, tone, place, status, link } = part;
  // The answers name no draft, so only the last profile may take them. Of drafts Oar and Rudder,
  // "Yes, make it" can be pressed on Rudder alone, and only when the reply is finished and the
  // person can send texts here. "Change something" isn't bound by this.
  const closed = !onSay || active || !isLastProfile;
  /** Its words go out as the person's own, which another program asks for first. */
  const say = (text: string) => ({
    disabled: closed,
    'data-agent-confirm': `Sends "${text}" as you`,
    // A closed answer is disabled already; the optional call covers the type, where onSay may be
    // missing.
    onClick: () => onSay?.(text),
  });
  return (
    <BotProfileSummary {...{ name, face, job, tone, place }}>
      {status === 'draft' ? (
        // It comes where the person may be pressing something above it.
        <SteadyAnswers asked={`${name} ${closed}`} className="flex flex-wrap gap-2">
          <Button size="sm" {...say('Yes, make it')}>
            Make it
          </Button>
          <Button size="sm" variant="outline" {...say('Let me try it')}>
            Try it
          </Button>
          <Button size="sm" variant="outline" disabled={!onChange} onClick={() => onChange?.()}>
            Change something
          </Button>
        </SteadyAnswers>
      ) : (
        <>
          <span className="text-muted-foreground text-note">Made</span>
          {link && navigate && (
            <Button size="sm" variant="outline" onClick={() => navigate(link)}>
              {place?.startsWith('#') ? `Go to ${place}` : 'Go to its channel'}
            </Button>
          )}
        </>
      )}
    </BotProfileSummary>
  );
}
