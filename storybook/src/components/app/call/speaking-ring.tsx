import type { ReactNode, Ref } from 'react';
import { cn } from '#storybook/src/lib/cn.ts';

type SpeakingRingProps = {
  /** Whoever has the ring writes `--level` on it, from 0 to 1, as often as they like. */
  readonly ringRef?: Ref<HTMLElement> | undefined;
  readonly className?: string | undefined;
  readonly children: ReactNode;
};

/** Lights up around a face as loud as its person speaks. */
export const SpeakingRing = ({ ringRef, className, children }: SpeakingRingProps) => (
  <span className={cn('relative inline-block shrink-0 rounded-full', className)}>
    {children}
    <span
      ref={ringRef}
      aria-hidden="true"
      data-slot="speaking-ring"
      className="-inset-1 pointer-events-none absolute scale-[calc(1+0.1*var(--level,0))] rounded-full border-2 border-online opacity-[var(--level,0)] transition-[opacity,scale] duration-75 motion-reduce:scale-100"
    />
  </span>
);
