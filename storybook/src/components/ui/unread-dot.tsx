/*
 * A small dot that grows in and shrinks away, coloured by whether the person was mentioned, with
 * its label as text for screen readers only.
 */
import { type HTMLMotionProps, motion } from 'motion/react';
import { useReducedMotion } from '#storybook/src/hooks/use-reduced-motion.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import { snap } from '#storybook/src/lib/motion.ts';

type UnreadDotProps = Omit<HTMLMotionProps<'span'>, 'children'> & {
  /** Somebody wrote to this person. */
  readonly mention?: boolean;
  /** Null where the words around it say it already. */
  readonly label?: string | null;
};

export function UnreadDot({
  mention = false,
  label = 'Unread',
  className,
  ...props
}: UnreadDotProps) {
  // With reduced motion the dot only fades: scale is then missing at both ends and stays at 1. The
  // way out plays only inside an `AnimatePresence`.
  const gone = useReducedMotion() ? { opacity: 0 } : { opacity: 0, scale: 0 };
  return (
    <motion.span
      data-slot="unread-dot"
      aria-hidden={label === null ? true : undefined}
      initial={gone}
      animate={{ opacity: 1, scale: 1 }}
      exit={gone}
      transition={snap}
      {...props}
      className={cn(
        'inline-block size-1.75 shrink-0 rounded-full',
        mention ? 'bg-destructive' : 'bg-primary',
        className,
      )}
    >
      {label !== null && <span className="sr-only">{label}</span>}
    </motion.span>
  );
}
