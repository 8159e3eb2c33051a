/*
 * Draws the kit's progress as a thin bar as wide as its parent. The indicator glides to each new
 * width; while no amount is known, it fills the track and pulses.
 */
import type { ComponentProps } from 'react';
import { withClasses } from '#storybook/src/lib/styled.tsx';
import {
  Progress as KitProgress,
  ProgressIndicator,
  ProgressTrack,
} from '#weftkit/bindings/progress.tsx';

export const Progress = ({ className, ...props }: ComponentProps<typeof KitProgress>) => (
  <KitProgress {...props} className={withClasses('w-full', className)}>
    <ProgressTrack className="h-1 overflow-hidden rounded-full bg-accent-strong">
      <ProgressIndicator className="h-full rounded-full bg-primary transition-[width] duration-move data-indeterminate:w-full data-indeterminate:animate-pulse motion-reduce:transition-none" />
    </ProgressTrack>
  </KitProgress>
);
