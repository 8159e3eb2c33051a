/** What stands in for things that couldn't be loaded, while the program keeps trying. */
import { CloudOff } from 'lucide-react';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

/**
 * Shared by the panel and the line. Both take out `what` and `className` and pass the rest on to
 * `TryAgain`.
 */
type LoadFailedProps = {
  /** As it stands after "Couldn't load": "channels", say. */
  readonly what: string;
  readonly retrying?: boolean | undefined;
  /**
   * Without it there is no button, just the message.
   */
  readonly onRetry?: (() => void) | undefined;
  readonly className?: string | undefined;
};

export const LoadFailedPanel = ({ what, className, ...retry }: LoadFailedProps) => (
  <EmptyPanel
    icon={<CloudOff />}
    title={`Couldn't load ${what}`}
    description="Check your connection. Plenora keeps trying and shows them when it's back."
    action={<TryAgain {...retry} />}
    className={className}
  />
);

/**
 * The form for narrow places. As a status, it is announced by screen readers without taking the
 * focus.
 */
export const LoadFailedLine = ({ what, className, ...retry }: LoadFailedProps) => (
  <div
    role="status"
    className={cn(
      'flex min-w-0 flex-wrap items-center gap-x-2.5 gap-y-1.5 text-muted-foreground text-note',
      className,
    )}
  >
    <span className="wrap-anywhere min-w-0">Couldn't load {what}. Plenora keeps trying.</span>
    <TryAgain {...retry} />
  </div>
);

/**
 * Stays focusable while disabled, so a keyboard user who pressed it keeps their place during the
 * retry. `data-pending` is an empty string to set the attribute, and undefined to leave it off.
 */
const TryAgain = ({ retrying = false, onRetry }: Pick<LoadFailedProps, 'retrying' | 'onRetry'>) =>
  onRetry && (
    <Button
      variant="outline"
      size="sm"
      disabled={retrying}
      focusableWhenDisabled
      data-pending={retrying ? '' : undefined}
      onClick={() => onRetry()}
    >
      Try again
    </Button>
  );
