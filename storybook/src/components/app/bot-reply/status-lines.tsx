/*
 * Draws short muted texts about what a bot is doing, with a shimmer over those that stand for work
 * in progress.
 */
import type { ReactNode } from 'react';
import { cn } from '#storybook/src/lib/cn.ts';

/**
 * The variant keeps the text still for people who ask for reduced motion.
 */
const SHIMMER = 'motion-safe:shimmer';

/** What a bot does while there is nothing to show of it. */
export const Thinking = ({ label = 'Thinking' }: { label?: string }) => (
  <p className={`wrap-anywhere font-medium text-muted-foreground text-note ${SHIMMER}`}>{label}</p>
);

type BotStatusLineProps = { working?: boolean; children?: ReactNode };

export const BotStatusLine = ({ working, children }: BotStatusLineProps) => (
  <p
    className={cn(
      'wrap-anywhere max-w-[min(100%,var(--measure))] text-muted-foreground text-note',
      working && SHIMMER,
    )}
  >
    {children}
  </p>
);
