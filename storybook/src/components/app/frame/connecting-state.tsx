/*
 * Tells that the app is connecting, with a spinner at first and an explanation once the caller
 * sets slow. It keeps no timer of its own. Both forms sit in one status region, so the switch can
 * be announced.
 */
import { CloudOff } from 'lucide-react';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';

type ConnectingStateProps = {
  /** It takes longer than it should. */
  readonly slow?: boolean;
  /**
   * Shown beneath the spinner while not slow. Without it, "Connecting" is there for screen readers
   * alone.
   */
  readonly message?: string;
};

export const ConnectingState = ({ slow = false, message }: ConnectingStateProps) => (
  <div role="status" className="flex h-full flex-col items-center justify-center">
    {slow ? (
      <EmptyPanel
        icon={<CloudOff />}
        title="Can't reach Plenora"
        description="Check your internet connection. Plenora keeps trying and opens as soon as it's back."
        action={<QuietSpinner className="size-5 text-muted-foreground" />}
        className="flex-none"
      />
    ) : (
      <div className="wrap-anywhere flex max-w-full flex-col items-center gap-4 px-6 text-center text-muted-foreground">
        <QuietSpinner className="size-5 text-muted-foreground" />
        <p className={message ? undefined : 'sr-only'}>{message ?? 'Connecting'}</p>
      </div>
    )}
  </div>
);
