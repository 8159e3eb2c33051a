/*
 * Draws a grid of cards, each a single button that shows an icon, a title and a line of text. A
 * card that is done gets a tick, which comes and goes with a short animation. The cards keep no
 * state: what is done is told by the caller on each drawing.
 */
import { Check } from 'lucide-react';
import { AnimatePresence, motion } from 'motion/react';
import type { ReactNode } from 'react';
import { useReducedMotion } from '#storybook/src/hooks/use-reduced-motion.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import { snap } from '#storybook/src/lib/motion.ts';

type ActionItem = {
  readonly icon: ReactNode;
  /**
   * Also the key of the card, so no two cards in one list may share a title.
   */
  readonly title: string;
  readonly body: string;
  readonly onClick: () => void;
  /** What a bot that presses it has to ask first. */
  readonly confirm?: string | undefined;
  /** It brings a bot in. */
  readonly bot?: boolean | undefined;
  /**
   * Adds the tick only; the card can still be pressed.
   */
  readonly done?: boolean | undefined;
};

/** The next things to do, as cards to press. */
export const ActionItems = ({ actions }: { actions: readonly ActionItem[] }) => (
  <div className="grid gap-2.5 sm:grid-cols-2">
    {actions.map(({ icon, title, body, onClick, confirm, bot, done }) => (
      <button
        key={title}
        type="button"
        data-agent-confirm={confirm}
        onClick={() => onClick()}
        className="focus-visible:-outline-offset-2 flex min-w-0 items-start gap-3 rounded-xl bg-card p-3.5 text-start transition-colors inset-ring inset-ring-edge hover:bg-secondary"
      >
        <span
          className={cn(
            'grid size-9 shrink-0 place-items-center rounded-lg bg-muted text-muted-foreground [&_.lucide]:size-4.5',
            bot && 'text-primary inset-ring-[1.5px] inset-ring-primary-line',
          )}
        >
          {icon}
        </span>
        <span className="min-w-0 flex-1">
          <span className="block font-medium">{title}</span>
          <span className="block text-pretty text-muted-foreground text-note">{body}</span>
        </span>
        <AnimatePresence initial={false}>{done && <Done />}</AnimatePresence>
      </button>
    ))}
  </div>
);

/**
 * Cards that are done when the list first shows have their tick at once, since the AnimatePresence
 * around it skips the first animation.
 */
function Done() {
  // Serves as both the start and the end. With reduced motion it names no scale, so the tick only
  // fades.
  const gone = useReducedMotion() ? { opacity: 0 } : { opacity: 0, scale: 0 };
  return (
    <motion.span
      role="img"
      aria-label="Done"
      initial={gone}
      animate={{ opacity: 1, scale: 1 }}
      exit={gone}
      transition={snap}
      className="grid size-4.5 shrink-0 place-items-center rounded-full bg-success text-card"
    >
      <Check className="size-3 stroke-3" />
    </motion.span>
  );
}
