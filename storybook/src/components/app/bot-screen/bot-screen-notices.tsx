/*
 * Stacks small notices about what bots do on the user's screen: suggested changes first, then one
 * about finished changes that can be undone, then one for each running use. The component holds no
 * state. The owner passes in the data with its callbacks, and a notice leaves when the owner drops
 * its entry from the props. One AnimatePresence wraps the three groups, so a dropped notice plays
 * its exit before it is removed.
 */
import { MousePointer2, MousePointerClick, Sparkles, Undo2, X } from 'lucide-react';
import { AnimatePresence, motion } from 'motion/react';
import type { ReactNode } from 'react';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { useReducedMotion } from '#storybook/src/hooks/use-reduced-motion.ts';
import { exit, glide } from '#storybook/src/lib/motion.ts';

type Suggestion = {
  readonly id: string;
  readonly bot: string;
  /**
   * When empty, the notice falls back to the count: a count of 1 reads "1 change", a count of 3 "3
   * changes".
   */
  readonly note: string;
  readonly count: number;
  readonly keep: () => void;
  readonly revert: () => void;
};

type Undo = {
  /**
   * Goes into running text and into the label of the closing button, so it has to read well in
   * both.
   */
  readonly bots: string;
  readonly count: number;
  /** What has to be done first, where not everything could be reached. */
  readonly missing?: string | undefined;
  readonly undo: () => Promise<void>;
  /**
   * Closes the notice and leaves the changes in place, as the label of its button says.
   */
  readonly dismiss: () => void;
};

/**
 * The messageId is the React key, so two uses must not share one.
 */
type Use = { readonly messageId: string; readonly bot: string; readonly stop: () => void };

type BotScreenNoticesProps = {
  readonly suggestions: readonly Suggestion[];
  readonly undo?: Undo | undefined;
  readonly uses: readonly Use[];
};

/** Each stays until it is dealt with. "Stop" is the lowest, so that it never moves. */
export const BotScreenNotices = ({ suggestions, undo, uses }: BotScreenNoticesProps) => (
  <div aria-live="polite" className="grid grid-cols-1 gap-2 empty:hidden">
    <AnimatePresence initial={false}>
      {suggestions.map(({ id, bot, note, count, keep, revert }) => (
        <Notice
          key={id}
          icon={<Sparkles />}
          text={
            note ? (
              <>
                {bot} suggests <span className="text-muted-foreground">{note}</span>
              </>
            ) : (
              `${bot} suggests ${counted(count, 'change')}`
            )
          }
        >
          <Button variant="ghost" size="sm" onClick={revert}>
            Revert
          </Button>
          <Button variant="ghost" size="sm" onClick={keep}>
            Keep
          </Button>
        </Notice>
      ))}
      {undo && (
        <Notice
          key="undo"
          icon={<MousePointerClick />}
          text={
            undo.missing ?? `${undo.bots} changed ${counted(undo.count, 'thing')} on your screen`
          }
        >
          <Button variant="ghost" size="sm" onClick={undo.undo}>
            <Undo2 className="text-muted-foreground" />
            Undo
          </Button>
          <Button
            variant="ghost"
            size="icon-sm"
            aria-label={`Keep ${undo.bots}’s changes`}
            onClick={undo.dismiss}
          >
            <X />
          </Button>
        </Notice>
      )}
      {uses.map(({ messageId, bot, stop }) => (
        <Notice
          key={messageId}
          icon={<MousePointer2 className="fill-current text-pointer-line" />}
          text={`${bot} is using your screen`}
        >
          <Button variant="ghost" size="sm" onClick={stop}>
            Stop
          </Button>
        </Notice>
      ))}
    </AnimatePresence>
  </div>
);

type NoticeProps = {
  /**
   * Hidden from screen readers, so the text has to carry the meaning alone.
   */
  readonly icon: ReactNode;
  readonly text: ReactNode;
  readonly children: ReactNode;
};

/**
 * Under reduced motion a notice only fades: the shift, the scaling and the sliding to a new
 * position are left out. The animate target can still name y and scale, because they then start at
 * those values.
 */
function Notice({ icon, text, children }: NoticeProps) {
  const still = useReducedMotion();
  return (
    <motion.div
      layout={still ? false : 'position'}
      initial={{ opacity: 0, ...(!still && { y: 12, scale: 0.98 }) }}
      animate={{ opacity: 1, y: 0, scale: 1 }}
      exit={{ opacity: 0, ...(!still && { y: 8 }), transition: exit }}
      transition={glide}
      className="pointer-events-auto flex min-h-11 min-w-0 flex-wrap items-center gap-1 rounded-xl bg-popover py-1.5 ps-3.5 pe-2 text-note shadow-float"
    >
      <span aria-hidden="true" className="me-2 grid shrink-0 text-muted-foreground [&_svg]:size-4">
        {icon}
      </span>
      <p dir="auto" className="min-w-0 flex-1 truncate">
        {text}
      </p>
      {children}
    </motion.div>
  );
}

/**
 * Adds a plain "s" unless the count is exactly 1, so 0 gives "0 changes". It suits regular nouns
 * only.
 */
const counted = (count: number, word: string) => `${count} ${word}${count === 1 ? '' : 's'}`;
