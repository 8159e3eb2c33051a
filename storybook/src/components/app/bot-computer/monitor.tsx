/*
 * Frames whatever it is given as the picture on a monitor, with a row of vents and a small light
 * below. The picture's opening animation is left out for people who ask for less motion. The
 * shading over the glass ignores the pointer, so the children beneath can still be clicked and
 * scrolled.
 */
import type { ReactNode } from 'react';
import { cn } from '#storybook/src/lib/cn.ts';

type MonitorProps = {
  /** Its light is lit. */
  readonly on: boolean;
  /**
   * Without it the case is drawn around an empty screen.
   */
  readonly children?: ReactNode;
};

/** An old monitor, whose picture opens from a bright line when it is first shown. */
export const Monitor = ({ on, children }: MonitorProps) => (
  <div
    data-slot="monitor"
    className="relative mx-2 mt-1.5 mb-5.5 flex min-h-0 min-w-0 flex-1 flex-col rounded-monitor bg-case p-2 pb-0 shadow-case md:mx-3.5 md:p-4.5 md:pb-0"
  >
    <div className="min-h-0 flex-1 rounded-bezel bg-bezel p-1.5 shadow-bezel md:p-2.5">
      <div className="relative h-full overflow-hidden rounded-tube bg-background after:pointer-events-none after:absolute after:inset-0 after:rounded-[inherit] after:shadow-tube">
        <div className="h-full motion-safe:animate-tube">{children}</div>
      </div>
    </div>
    <div className="flex h-7 shrink-0 items-center gap-1.25 px-4.5 pb-0.5 md:h-9.5">
      {['left', 'middle', 'right'].map((vent) => (
        <i key={vent} className="h-0.75 w-8.5 rounded-full bg-case-shade" />
      ))}
      <i
        data-lit={on}
        className={cn(
          'ms-auto size-2.25 rounded-full transition-colors',
          on ? 'bg-online shadow-lamp' : 'bg-muted-foreground/40',
        )}
      />
    </div>
    <i className="absolute inset-x-[18%] -bottom-2.25 h-2.25 rounded-b-lg bg-case-shade" />
  </div>
);
