import { MotionConfig } from 'motion/react';
import type { ReactNode } from 'react';
import { useReducedMotion } from '#storybook/src/hooks/use-reduced-motion.ts';

/** What moves by itself in it hears of the person's own setting, too. */
export const MotionOnWish = ({ children }: { children: ReactNode }) => (
  <MotionConfig reducedMotion={useReducedMotion() ? 'always' : 'never'}>{children}</MotionConfig>
);
