import { AnimatePresence, type HTMLMotionProps, motion } from 'motion/react';
import { useReducedMotion } from '#storybook/src/hooks/use-reduced-motion.ts';
import { exit, glide } from '#storybook/src/lib/motion.ts';

type RevealProps = Omit<HTMLMotionProps<'div'>, 'initial' | 'animate' | 'exit'> & {
  readonly show: boolean;
  readonly fade?: boolean;
};

/** Makes room for what it shows, and closes over it again. */
export function Reveal({ show, fade, ...props }: RevealProps) {
  const revealing = useRevealing(fade);
  return (
    <AnimatePresence initial={false}>
      {show && <motion.div data-slot="reveal" {...revealing} {...props} />}
    </AnimatePresence>
  );
}

/** The same for each row of a list that grows and shrinks. */
export function useRevealing(fade = true) {
  const still = useReducedMotion();
  const closed = {
    ...(fade && { opacity: 0 }),
    // Only while it moves: the ring of a focused button may not be cut off.
    ...(!still && { height: 0, overflow: 'hidden' }),
  };
  return {
    transition: glide,
    initial: closed,
    animate: { opacity: 1, height: 'auto', transitionEnd: { overflow: 'visible' } },
    exit: { ...closed, transition: exit },
  };
}
