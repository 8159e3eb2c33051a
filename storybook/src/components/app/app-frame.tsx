import { MotionConfig } from 'motion/react';
import type { ReactNode } from 'react';
import { useReducedMotion } from '#storybook/src/hooks/use-reduced-motion.ts';
import { cn } from '#storybook/src/lib/cn.ts';

/** The whole window below its title bar; with `flush`, up to its top edge. */
export const AppFrame = ({ flush, children }: { flush: boolean; children: ReactNode }) => (
  // What moves by itself has to hear of the person's setting, too.
  <MotionConfig reducedMotion={useReducedMotion() ? 'always' : 'never'}>
    <div className={cn('fixed inset-x-0 bottom-0 isolate', flush ? 'top-0' : 'top-10')}>
      {children}
    </div>
  </MotionConfig>
);
