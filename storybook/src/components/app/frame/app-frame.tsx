import type { ReactNode } from 'react';
import { MotionOnWish } from '#storybook/src/components/app/motion-on-wish.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

/** The whole window below its title bar; with `flush`, up to its top edge. */
export const AppFrame = ({ flush, children }: { flush: boolean; children: ReactNode }) => (
  <MotionOnWish>
    <div
      className={cn(
        // A column that is still making room for itself may not have the window scroll.
        'absolute inset-x-0 bottom-0 isolate overflow-x-clip',
        flush ? 'top-0' : 'top-10',
      )}
    >
      {children}
    </div>
  </MotionOnWish>
);
