/*
 * Shows a card with what a bot wants to do, and hands the person's yes or no to the caller. It
 * first measures itself against the element in question and moves to the top of the window if the
 * two overlap. Then it announces the question and takes the focus, unless the person is typing. It
 * doesn't close itself, so the caller has to take it away after an answer.
 */
import { useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import { SteadyAnswers } from '#storybook/src/components/app/steady-answers.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { announce } from '#weftkit/core/foundation/focus/announce.ts';
import { moveFocus } from '#weftkit/core/foundation/kernel/modality.ts';
import { isTypingIn } from '#weftkit/core/foundation/kernel/typing.ts';
import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';

type BotScreenAskProps = {
  readonly bot: string;
  /** What the bot wants, as in "press “Delete”". */
  readonly wish: string;
  readonly sentence: string;
  /** What it is about, which has to stay in sight. */
  readonly element?: Element | undefined;
  /**
   * Gets true only from “Go ahead”; “Not now” and Escape both give false.
   */
  readonly onAnswer: (yes: boolean) => void;
};

/** Dims nothing and holds nobody: the person looks at what it is about, and goes on typing. */
export function BotScreenAsk({ bot, wish, sentence, element, onAnswer }: BotScreenAskProps) {
  const card = useRef<HTMLDivElement>(null);
  const [isAside, setAside] = useState(false);
  const id = useId();
  const title = `${bot} wants to ${wish}`;

  // Runs before the browser paints, so the card isn't seen to jump. It measures again only for
  // another element, not on scrolling, and without an element the card stays where it is.
  useLayoutEffect(() => {
    const own = card.current?.getBoundingClientRect();
    const other = element?.getBoundingClientRect();
    setAside(!!own && !!other && meet(own, other));
  }, [element]);

  // New words are announced again and may take the focus again. A new onAnswer alone does neither,
  // since it isn't used in here.
  useEffect(() => {
    announce(`${title}. ${sentence} F6 leads there.`, { priority: 'assertive' });
    // A letter meant for a text must answer nothing, and must not be lost.
    if (card.current && !isTypingIn(activeElement())) moveFocus(card.current);
  }, [title, sentence]);

  return (
    <div
      ref={card}
      role="alertdialog"
      aria-labelledby={`${id}-title`}
      aria-describedby={`${id}-sentence`}
      data-slot="bot-screen-ask"
      tabIndex={-1}
      onKeyDown={({ key }) => {
        if (key === 'Escape') onAnswer(false);
      }}
      className={cn(
        'pointer-events-auto rounded-2xl bg-popover px-6 pt-5.5 pb-5 shadow-dialog outline-hidden transition-[opacity,translate] duration-move starting:opacity-0 motion-safe:starting:translate-y-3',
        isAside && 'fixed inset-x-0 top-14 mx-auto w-106 max-w-[calc(100vw-2rem)]',
      )}
    >
      <h2 id={`${id}-title`} className="wrap-anywhere text-pretty font-semibold text-subject">
        {title}
      </h2>
      <p
        id={`${id}-sentence`}
        className="wrap-anywhere mt-1 text-pretty text-body text-muted-foreground"
      >
        {sentence}
      </p>
      <SteadyAnswers
        asked={`${title} ${sentence}`}
        className="mt-5 flex min-w-0 flex-wrap justify-end gap-2"
      >
        <Button variant="outline" onClick={() => onAnswer(false)}>
          Not now
        </Button>
        <Button onClick={() => onAnswer(true)}>Go ahead</Button>
      </SteadyAnswers>
    </div>
  );
}

/**
 * Two boxes overlap when they do so on both axes. The comparisons are strict: a box that ends at
 * 100 doesn't meet one that starts at 100, but does meet one that starts at 99 if their heights
 * overlap too.
 */
const meet = (a: DOMRect, b: DOMRect) =>
  a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
