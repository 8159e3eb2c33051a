/*
 * Shows a number and animates its change: the old figure slides out on one side while the new one
 * slides in from the other. The direction comes from comparing the value with the last one kept in
 * state, and reaches the variants as a signed distance. Screen readers get a still copy, since the
 * moving figures are hidden from them.
 */
import { AnimatePresence, motion } from 'motion/react';
import { type ComponentProps, useState } from 'react';
import { useReducedMotion } from '#storybook/src/hooks/use-reduced-motion.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import { snap } from '#storybook/src/lib/motion.ts';

type RollingNumberProps = ComponentProps<'span'> & { readonly value: number };

/** Rolls up when it grows, and down when it shrinks. */
export function RollingNumber({ value, className, ...props }: RollingNumberProps) {
  const [last, setLast] = useState({ value, direction: 1 });
  const still = useReducedMotion();
  // Set while rendering, so React renders again before it paints and the direction already fits.
  // The condition ends the repetition. From 3 to 5 the distance is 8: the 5 enters from y 8, the 3
  // leaves to -8.
  if (value !== last.value) setLast({ value, direction: value > last.value ? 1 : -1 });
  const distance = still ? 0 : 8 * last.direction;
  return (
    <span {...props} className={cn('relative inline-grid tabular-nums', className)}>
      <span className="sr-only">{value}</span>
      <AnimatePresence initial={false} mode="popLayout" custom={distance}>
        <motion.span
          key={value}
          aria-hidden="true"
          custom={distance}
          variants={ROLL}
          initial="enter"
          animate="rest"
          exit="leave"
          transition={still ? { duration: 0 } : snap}
        >
          {value}
        </motion.span>
      </AnimatePresence>
    </span>
  );
}

const ROLL = {
  enter: (distance: number) => ({ y: distance, opacity: 0 }),
  rest: { y: 0, opacity: 1 },
  // A leaving figure isn't rendered any more, so it gets the present distance through `custom` on
  // AnimatePresence.
  leave: (distance: number) => ({ y: -distance, opacity: 0 }),
};
