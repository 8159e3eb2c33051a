/*
 * Shows one question as a card that can be answered, skipped, or moved past by key, drag or
 * button. DecisionCards holds the keyboard handling and the stack's look, Slide the animation and
 * dragging, Card the content. None of them stores which question shows: each way to move ends in
 * onMove, and the parent answers with a new question, position and direction. An answer leaves
 * through the shared AnswerState, whose `sending` locks the choices and the drag until it clears.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { AnimatePresence, motion, useIsPresent } from 'motion/react';
import { type KeyboardEvent, type Ref, useEffect, useRef } from 'react';
import type { ProjectRecord } from '#backend/records/project.ts';
import type { AnswerState } from '#storybook/src/components/app/project/questions/answer-state.ts';
import { DecisionAnswer } from '#storybook/src/components/app/project/questions/decision-answer.tsx';
import {
  DecisionChoices,
  HUNG_LETTERS,
} from '#storybook/src/components/app/project/questions/decision-choices.tsx';
import {
  AnswerError,
  type DecisionSource,
} from '#storybook/src/components/app/project/questions/thread-questions.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { useReducedMotion } from '#storybook/src/hooks/use-reduced-motion.ts';
import { useSteady } from '#storybook/src/hooks/use-steady.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import { exit, glide } from '#storybook/src/lib/motion.ts';
import { stepFor } from '#weftkit/core/foundation/focus/collection.ts';
import { hasNoFocus } from '#weftkit/core/foundation/platform/composed.ts';
import { isRTL } from '#weftkit/core/foundation/platform/platform.ts';

/** How far, or how fast, a card is pulled to bring another one. */
const FAR = 120;
/**
 * In pixels per second, while FAR is in pixels.
 */
const FAST = 600;

/**
 * -1 leads to the previous card and 1 to the next.
 */
type Step = -1 | 1;

type DecisionCardsProps = {
  /** The one that shows. */
  readonly question: ProjectRecord;
  /** Its place among them, from 0. */
  readonly position: number;
  /**
   * From 2 on, the card can be dragged and is labelled with its place.
   */
  readonly count: number;
  /** Where it came from: 0 where it took the place of one that is gone. */
  readonly direction: Step | 0;
  /** The person brought it themselves: whoever works by keys goes on with it. */
  readonly own: boolean;
  readonly source?: DecisionSource | undefined;
  /**
   * With false the choices, the field and the letter keys are off, but moving between cards still
   * works.
   */
  readonly canAnswer: boolean;
  readonly answer: AnswerState;
  /**
   * Nothing here checks the position against the ends, so whoever passes this decides what follows
   * the last card.
   */
  readonly onMove: (step: Step) => void;
  readonly onSkip?: (() => void) | undefined;
};

/** What bots want to know, one card at a time. */
export function DecisionCards(props: DecisionCardsProps) {
  const { question, count, direction, own, canAnswer, answer, onMove } = props;
  const { id, version, choices } = question;
  // The key joins id and version, such as "q1@2", so a question that is changed in place counts as
  // a new one. While steady is false, a letter key sends nothing.
  const { steady, guard } = useSteady(`${id}@${version}`, direction !== 0);
  const card = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each card
  useEffect(() => {
    // The card that leaves turns inert and can't keep the focus. Without this, the next arrow key
    // would no longer reach the section's handler. It applies only if the person moved the card
    // themselves and nothing else has the focus.
    if (own && hasNoFocus()) card.current?.focus({ preventScroll: true });
  }, [id]);
  const busy = answer.sending !== undefined;

  function press(event: KeyboardEvent) {
    const { key, metaKey, ctrlKey, altKey, target, currentTarget } = event;
    // Shortcuts stay with the browser: without this, Ctrl+C would pick the third choice. Letters
    // typed into the answer field stay text for the same reason.
    if (metaKey || ctrlKey || altKey || target instanceof HTMLInputElement) return;
    // Turns a letter into an index: "b" becomes "B", 66 − 65 = 1, the second choice. "1" gives 49
    // − 65 = −16, where there is none. The length check keeps out named keys, as "ArrowLeft" would
    // otherwise count as A.
    const choice = key.length === 1 && choices?.[key.toUpperCase().charCodeAt(0) - 65];
    if (canAnswer && !busy && choice) {
      event.preventDefault();
      // A key held down repeats, but only its first press may send. The key counts as used even
      // when nothing goes out.
      if (!event.repeat && steady) answer.onSend(choice);
      return;
    }
    // The reading direction goes in as well, so that the arrow keys follow it. Any result but a
    // number leaves the key to the browser.
    const step = stepFor(key, 'horizontal', isRTL(currentTarget));
    if (typeof step !== 'number') return;
    event.preventDefault();
    onMove(step);
  }

  // The bottom padding makes room for the edges of the cards behind: one edge for 2 cards, two for
  // 3 or more. AnimatePresence gets the direction too, because a leaving slide keeps its old props
  // and would otherwise go the way of the move before.
  return (
    <section
      {...guard}
      aria-label="Decisions waiting on you"
      aria-roledescription="carousel"
      onKeyDown={press}
      className={cn('relative mt-2.5', count > 2 ? 'pb-2.75' : count > 1 && 'pb-1.5')}
    >
      {count > 2 && <Edge className="inset-x-5.5 bottom-0 opacity-40" />}
      {count > 1 && (
        <Edge className={cn('inset-x-2.75 opacity-60', count > 2 ? 'bottom-1.25' : 'bottom-0')} />
      )}
      <AnimatePresence initial={false} mode="popLayout" custom={direction}>
        <Slide key={id} ref={card} {...props} busy={busy} steady={steady} />
      </AnimatePresence>
    </section>
  );
}

type SlideProps = CardProps & { ref: Ref<HTMLDivElement>; steady: boolean };

/** One that leaves can't be pressed any more. */
function Slide({ ref, steady, ...props }: SlideProps) {
  const { position, count, direction, busy, onMove } = props;
  // False while the slide plays its exit. It is then inert and hidden from assistive technology,
  // so only the new card can be used.
  const isHere = useIsPresent();
  // A ref and not state, because the click right after a drag has to read it without waiting for a
  // render.
  const dragged = useRef(false);
  const still = useReducedMotion();
  // Gives the place off stage for a side. For 1 the card enters from x 24, and leaving uses the
  // negated side, so the old one goes to −24 and both travel left. For 0 there is no side, and the
  // card moves 8 pixels up. With reduced motion it only fades.
  const away = (side: number) =>
    still
      ? { opacity: 0 }
      : side
        ? { x: 24 * side, y: 0, opacity: 0 }
        : { x: 0, y: -8, opacity: 0 };
  return (
    <motion.div
      ref={ref}
      role="group"
      tabIndex={-1}
      inert={!isHere}
      aria-hidden={!isHere || undefined}
      aria-disabled={!steady || undefined}
      aria-roledescription="slide"
      aria-label={count > 1 ? `${position + 1} of ${count}` : undefined}
      custom={direction}
      variants={{
        enter: (from: number) => away(from),
        rest: { x: 0, y: 0, opacity: 1 },
        leave: (to: number) => ({ ...away(-to), transition: exit }),
      }}
      initial="enter"
      animate="rest"
      exit="leave"
      transition={glide}
      drag={count > 1 && !busy ? 'x' : false}
      dragSnapToOrigin
      dragElastic={0.6}
      dragConstraints={{ left: 0, right: 0 }}
      whileDrag={{ rotate: still ? 0 : 1.5, cursor: 'grabbing' }}
      onDragStart={() => {
        dragged.current = true;
      }}
      onDragEnd={(_, { offset, velocity }) => {
        // The click that ends a drag arrives after this handler, so the mark has to outlast it.
        // The timer clears it afterwards, and later clicks work again.
        setTimeout(() => {
          dragged.current = false;
        });
        // Either is enough: a pull of 130 counts at any speed, and a flick of 40 counts at 800 a
        // second.
        const isFar = Math.abs(offset.x) > FAR || Math.abs(velocity.x) > FAST;
        // A pull to the left has a negative offset and brings the next card. The speed decides the
        // side only where the offset is 0.
        if (isFar) onMove((offset.x || velocity.x) < 0 ? 1 : -1);
      }}
      onClickCapture={(click) => {
        // Runs in the capture phase, before the buttons inside see the click, so a drag that
        // begins on a choice doesn't pick it.
        if (!dragged.current) return;
        click.preventDefault();
        click.stopPropagation();
      }}
      className="relative z-1 max-h-[max(7rem,min(32rem,60vh,100vh-17rem))] overflow-y-auto overscroll-contain rounded-xl border border-about-you-line bg-card py-3.25 outline-hidden focus-visible:ring-2 focus-visible:ring-ring ps-[calc(var(--text-edge,3.5rem)-var(--margin,1rem)-1px)] pe-3.75"
    >
      <Card {...props} />
    </motion.div>
  );
}

const Edge = ({ className }: { className: string }) => (
  <div
    aria-hidden="true"
    className={cn('absolute h-6 rounded-b-xl border border-about-you-line bg-card', className)}
  />
);

/**
 * DecisionCards works out busy once, so that Slide and Card lock at the same time.
 */
type CardProps = DecisionCardsProps & { busy: boolean };

/**
 * Offers either the choices or the text field, never both. A choice passes its text to onSend; the
 * field calls it with nothing, which sends the draft.
 */
function Card({ question, busy, source, canAnswer, answer, onSkip }: CardProps) {
  const { title, detail, choices } = question;
  const { draft, sending, error, onWrite, onSend } = answer;
  return (
    <>
      {source && (
        <p dir="auto" className="truncate text-caption text-muted-foreground">
          {source.label}
        </p>
      )}
      <h2 dir="auto" className="wrap-anywhere font-semibold text-read">
        {title}
      </h2>
      {detail && (
        <p
          dir="auto"
          className="wrap-anywhere line-clamp-3 whitespace-pre-wrap text-muted-foreground text-note"
        >
          {detail}
        </p>
      )}
      {canAnswer && (
        <div className="mt-2">
          {choices?.length ? (
            <div className={HUNG_LETTERS}>
              <DecisionChoices
                question={question}
                disabled={busy}
                picked={sending}
                onPick={onSend}
              />
            </div>
          ) : (
            <DecisionAnswer
              label={`Answer: ${title}`}
              value={draft}
              onChange={onWrite}
              pending={busy}
              onSend={onSend}
            />
          )}
        </div>
      )}
      {error && <AnswerError>{error}</AnswerError>}
      {(source?.onOpen || onSkip) && (
        <div className="mt-1.5 -mb-1 -ms-2.5 flex gap-1 [&>button]:text-muted-foreground">
          {source?.onOpen && (
            <Button variant="ghost" size="sm" onClick={source.onOpen}>
              View thread
            </Button>
          )}
          {onSkip && (
            <Button variant="ghost" size="sm" disabled={busy} data-agent-hidden="" onClick={onSkip}>
              Skip
            </Button>
          )}
        </div>
      )}
    </>
  );
}

/**
 * Taken from the props of the cards, so the buttons here and the keys and drags there go through
 * the same onMove.
 */
type DecisionPositionProps = Pick<DecisionCardsProps, 'position' | 'count' | 'onMove'>;

/** Which of several cards shows, and the way to the others. */
export const DecisionPosition = ({ position, count, onMove }: DecisionPositionProps) =>
  count > 1 && (
    <div className="ms-auto flex items-center text-caption text-muted-foreground">
      <Button variant="ghost" size="icon-sm" label="Previous decision" onClick={() => onMove(-1)}>
        <ChevronLeft className="rtl:rotate-180" />
      </Button>
      <span aria-live="polite" className="min-w-6.5 text-center tabular-nums">
        <span aria-hidden="true">
          {position + 1}/{count}
        </span>
        <span className="sr-only">
          Decision {position + 1} of {count}
        </span>
      </span>
      <Button variant="ghost" size="icon-sm" label="Next decision" onClick={() => onMove(1)}>
        <ChevronRight className="rtl:rotate-180" />
      </Button>
    </div>
  );
