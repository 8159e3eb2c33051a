/*
 * Draws a centred spinner for the time before the app is connected, with either the offline advice
 * or a one-line message below it. The whole is a status region, so screen readers are told when
 * its text changes.
 */
import { LoaderCircle } from 'lucide-react';

type ConnectingStateProps = {
  /** It takes longer than it should. */
  slow?: boolean;
  /**
   * Not shown while `slow` is set. Without it the line reads "Connecting", for screen readers
   * only.
   */
  message?: string;
};

export function ConnectingState({ slow = false, message }: ConnectingStateProps) {
  return (
    <div
      role="status"
      className="flex h-full flex-col items-center justify-center gap-5 px-6 text-center"
    >
      <LoaderCircle
        aria-hidden="true"
        strokeWidth={1.75}
        className="size-6 animate-spin text-muted-foreground motion-reduce:animate-pulse"
      />
      {slow ? (
        <div className="max-w-80 space-y-1.5">
          <p className="font-medium text-title">Can't reach Plenora</p>
          <p className="text-muted-foreground text-pretty">
            Check your internet connection. Plenora keeps trying and opens as soon as it's back.
          </p>
        </div>
      ) : (
        <p className={message ? 'text-muted-foreground' : 'sr-only'}>{message ?? 'Connecting'}</p>
      )}
    </div>
  );
}
