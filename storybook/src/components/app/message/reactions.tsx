/*
 * Draws the reactions to a message as a row of pills that can be pressed, followed by a button
 * that picks another emoji. Pills and picker both end in the same onReact, which gets nothing but
 * the emoji. No count is changed here: what was pressed shows once the caller passes new
 * reactions. Without onReact the row can only be read. The one state held is whether the picker is
 * open.
 */
import { SmilePlus } from 'lucide-react';
import { AnimatePresence, motion } from 'motion/react';
import { useState } from 'react';
import type { Reaction } from '#backend/records/message.ts';
import { Emoji } from '#storybook/src/components/app/emoji/emoji.tsx';
import { EmojiPopover } from '#storybook/src/components/app/emoji/emoji-popover.tsx';
import { who } from '#storybook/src/components/app/message/wording.tsx';
import { RollingNumber } from '#storybook/src/components/ui/rolling-number.tsx';
import { useReducedMotion } from '#storybook/src/hooks/use-reduced-motion.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import { snap } from '#storybook/src/lib/motion.ts';
import { Toggle } from '#weftkit/bindings/toggle.tsx';

type ReactionsProps = {
  /**
   * Each emoji may stand here once, as it is the key by which a pill is followed while the row
   * changes.
   */
  reactions: readonly Reaction[];
  onReact?: ((emoji: string) => void) | undefined;
};

/**
 * Shared by the pills and the add button, so that they keep one height and shape in the row.
 */
const PILL = 'inline-flex h-6.5 items-center rounded-full bg-muted text-muted-foreground';

export function Reactions({ reactions, onReact }: ReactionsProps) {
  // Has to stay above the early return: hooks must run in the same order on each render, also
  // while there are no reactions.
  const still = useReducedMotion();
  // With nothing to show the add button is left out too, so a first reaction has to be offered
  // elsewhere.
  if (!reactions.length) return null;
  // Where a pill comes from and goes to. With reduced motion it only fades; otherwise it also
  // grows from 0.6 of its size.
  const small = still ? { opacity: 0 } : { opacity: 0, scale: 0.6 };
  return (
    <div className="flex flex-wrap items-center gap-1.25">
      <AnimatePresence initial={false} mode="popLayout">
        {reactions.map((reaction) => (
          <motion.span
            key={reaction.emoji}
            layout={still ? false : 'position'}
            initial={small}
            animate={{ opacity: 1, scale: 1 }}
            exit={small}
            transition={snap}
            className="flex"
          >
            <Pill reaction={reaction} onReact={onReact} />
          </motion.span>
        ))}
      </AnimatePresence>
      {onReact && <AddReaction onReact={onReact} />}
    </div>
  );
}

/**
 * Whether it looks pressed follows from mine alone. The new state that the toggle reports is
 * dropped and the same emoji is sent for adding and taking back, so onReact has to tell the two
 * apart.
 */
function Pill({ reaction, onReact }: { reaction: Reaction; onReact: ReactionsProps['onReact'] }) {
  // The number comes from count and not from the length of names; who shortens the names, as in "👍
  // 5: Ann, Bob, Eve and 2 more".
  const { emoji, count, mine, names } = reaction;
  return (
    <Toggle
      pressed={mine}
      disabled={!onReact}
      onPressedChange={() => onReact?.(emoji)}
      data-agent-confirm="Reacts to this message as you"
      aria-label={`${emoji} ${count}: ${who(names)}`}
      title={`${who(names)} reacted with ${emoji}`}
      className={cn(
        PILL,
        'data-pressed:inset-ring data-pressed:inset-ring-primary-line gap-1.5 ps-1.75 pe-2.25 font-medium text-caption transition-colors hover:bg-accent-strong data-pressed:bg-primary-soft data-pressed:text-primary',
      )}
    >
      <span className="text-read leading-none">
        <Emoji emoji={emoji} />
      </span>
      <RollingNumber value={count} />
    </Toggle>
  );
}

/**
 * Hidden by opacity alone, so that it keeps its place and can be reached by the keyboard. Its
 * hover rule needs an element around it with the class group/message, as SystemLine has.
 */
function AddReaction({ onReact }: { onReact: (emoji: string) => void }) {
  // Held here so that the button stays in sight while the picker is open, also when the pointer
  // has left the message.
  const [open, setOpen] = useState(false);
  return (
    <EmojiPopover
      open={open}
      onOpenChange={setOpen}
      align="start"
      confirm="Reacts to this message as you"
      onPick={onReact}
      trigger={
        <button
          type="button"
          aria-label="Add reaction"
          title="Add reaction"
          className={cn(
            PILL,
            'w-8 justify-center opacity-0 transition-[opacity,background-color] hover:bg-accent-strong hover:text-foreground focus-visible:opacity-100 group-hover/message:opacity-100 [@media(hover:none)]:opacity-100',
            open && 'opacity-100',
          )}
        >
          <SmilePlus />
        </button>
      }
    />
  );
}
