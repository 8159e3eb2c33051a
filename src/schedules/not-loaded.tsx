/*
 * Tells, as an alert, that scheduled requests didn't load, and offers a retry button that is
 * disabled but can still hold focus during a retry.
 */
import { Button } from '#storybook/src/components/ui/button.tsx';

type NotLoadedProps = { retrying?: boolean; onRetry: () => void };

export const NotLoaded = ({ retrying = false, onRetry }: NotLoadedProps) => (
  <div role="alert" className="flex flex-wrap items-center gap-3">
    <span className="min-w-44 flex-1">Couldn’t load scheduled requests. Your draft is kept.</span>
    <Button
      size="sm"
      variant="outline"
      disabled={retrying}
      focusableWhenDisabled
      onClick={() => onRetry()}
    >
      Retry
    </Button>
  </div>
);
