/*
 * Offers a row of example jobs as buttons and hands the text of the picked one to the owner. It
 * doesn't hide itself after a pick: the owner turns show off, and the block then folds away. For
 * that the component has to stay mounted, as AnimatePresence can't play an exit once it is gone
 * itself.
 */
import { AnimatePresence, motion } from 'motion/react';
import { useReducedMotion } from '#storybook/src/hooks/use-reduced-motion.ts';
import { exit, glide } from '#storybook/src/lib/motion.ts';

/**
 * Each text is also the React key and the value given to onPick, so no two may be alike.
 */
export const BOT_IDEAS: readonly string[] = [
  'Pick a movie for game night and run a quick vote',
  'Welcome new people and show them around',
  'Post a trivia question every evening',
  "Sum up what I missed when I've been away",
];

type BotIdeasProps = {
  readonly ideas?: readonly string[];
  readonly show?: boolean;
  readonly onPick: (idea: string) => void;
  readonly className?: string;
};

/** Jobs to start from, for whoever has none in mind. */
export function BotIdeas({ ideas = BOT_IDEAS, show = true, onPick, className }: BotIdeasProps) {
  // Stops the entrance and makes the folding instant. Otherwise the ideas come in one by one: the
  // first after 0.15 seconds, the fourth after 0.3.
  const reduced = useReducedMotion();
  return (
    <AnimatePresence initial={!reduced}>
      {show && (
        <motion.div
          exit={{ height: 0, opacity: 0, transition: reduced ? { duration: 0 } : exit }}
          className={className}
        >
          <p className="mt-5.5 mb-2 text-muted-foreground text-note">Or start from an idea</p>
          <ul aria-label="Bot ideas" className="flex flex-wrap gap-2">
            {ideas.map((idea, index) => (
              <motion.li
                key={idea}
                initial={reduced ? false : { opacity: 0, y: 6, scale: 0.97 }}
                animate={{ opacity: 1, y: 0, scale: 1 }}
                transition={{ ...glide, delay: 0.15 + 0.05 * index }}
                className="flex max-w-full"
              >
                <button
                  type="button"
                  onClick={() => onPick(idea)}
                  className="wrap-anywhere min-h-8 rounded-2xl bg-card px-3.5 py-1 text-start text-note inset-ring inset-ring-edge transition-[background-color,translate,scale] hover:bg-accent motion-safe:active:scale-96 motion-safe:hover:-translate-y-px"
                >
                  {idea}
                </button>
              </motion.li>
            ))}
          </ul>
        </motion.div>
      )}
    </AnimatePresence>
  );
}
