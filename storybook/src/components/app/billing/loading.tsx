/** What stands in for a page of money that isn't there yet, or can't be shown. */
import { CircleAlert } from 'lucide-react';
import { Alert, AlertDescription, AlertTitle } from '#storybook/src/components/ui/alert.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Skeleton } from '#storybook/src/components/ui/skeleton.tsx';

/**
 * The error is shown as it is, so it has to be a text meant for people.
 */
type LoadFailedAlertProps = { title: string; error: string; onRetry: () => void };

/**
 * Retrying calls onRetry without arguments, so the click event doesn't end up in a parameter the
 * callback may have.
 */
export const LoadFailedAlert = ({ title, error, onRetry }: LoadFailedAlertProps) => (
  <Alert variant="destructive">
    <CircleAlert />
    <AlertTitle>{title}</AlertTitle>
    <AlertDescription>{error}</AlertDescription>
    <Button
      size="sm"
      variant="outline"
      className="col-start-2 mt-2 w-fit"
      onClick={() => onRetry()}
    >
      Try again
    </Button>
  </Alert>
);

/**
 * The blocks hold no text, so the label is what tells a screen reader what is loading. Their fixed
 * heights hold the room meanwhile.
 */
export const LoadingBlocks = ({ label }: { label: string }) => (
  <div role="status" aria-busy="true" aria-label={label} className="flex flex-col gap-5">
    <Skeleton className="h-15.5 rounded-xl" />
    <Skeleton className="h-20 rounded-xl" />
    <Skeleton className="h-44 rounded-xl" />
  </div>
);
