/*
 * Draws a row of emoji buttons and reports the pressed one to its parent, keeping no record of
 * what was chosen.
 */
import { Emoji } from '#storybook/src/components/app/emoji.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

type ReactionStripProps = {
  /**
   * Shown in this order. Each emoji is also the key of its button, so none may stand twice.
   */
  readonly emoji: readonly string[];
  /**
   * Gets the very string from the list.
   */
  readonly onReact: (emoji: string) => void;
  readonly className?: string | undefined;
};

/** Reactions to give with one press. */
export const ReactionStrip = ({ emoji, onReact, className }: ReactionStripProps) => (
  <div data-agent-confirm="Reacts to this message as you" className={cn('flex', className)}>
    {emoji.map((each) => (
      <button
        key={each}
        type="button"
        aria-label={`React with ${each}`}
        onClick={() => onReact(each)}
        className="grid size-7 place-items-center rounded-row text-subject leading-none transition-colors hover:bg-accent active:bg-accent-strong"
      >
        <Emoji emoji={each} />
      </button>
    ))}
  </div>
);
