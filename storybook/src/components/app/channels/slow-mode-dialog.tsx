/*
 * Lets a person choose how long members wait between messages in a channel. Each choice is a
 * button that acts at once, without a separate save: its seconds go through run to the caller, and
 * the dialog closes when that succeeded. After a failure it stays open, with the error below the
 * buttons.
 */
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  closeUnless,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { useRun } from '#storybook/src/hooks/use-run.ts';

/** In seconds. */
const SLOW_CHOICES: readonly (readonly [seconds: number, label: string])[] = [
  [0, 'Off'],
  [5, '5 seconds'],
  [10, '10 seconds'],
  [30, '30 seconds'],
  [60, '1 minute'],
  [300, '5 minutes'],
  [900, '15 minutes'],
  [3600, '1 hour'],
];

type SlowModeDialogProps = {
  /** Its name, without the sign before it. */
  channel: string;
  /**
   * In seconds, compared exactly: a value that isn't among the choices, such as 20, leaves all
   * buttons unpressed.
   */
  current: number;
  /** Fails with words for the person. */
  onPick: (seconds: number) => unknown;
  onClose: () => void;
};

export function SlowModeDialog({ channel, current, onPick, onClose }: SlowModeDialogProps) {
  const { busy, error, run } = useRun('Something went wrong.');
  return (
    <Dialog open onOpenChange={closeUnless(busy, onClose)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Slow mode in #{channel}</DialogTitle>
          <DialogDescription>
            How long a member waits between their messages here. The owner, admins and moderators
            don't wait.
          </DialogDescription>
        </DialogHeader>
        <div className="flex flex-wrap gap-2">
          {SLOW_CHOICES.map(([seconds, label]) => (
            <Button
              key={seconds}
              size="sm"
              variant={seconds === current ? 'default' : 'outline'}
              aria-pressed={seconds === current}
              data-agent-confirm={`Changes how long members wait in #${channel}`}
              onClick={async () => {
                // Being async, the inner function also turns a synchronous throw of onPick into a
                // rejection that run can handle.
                if (await run(async () => onPick(seconds))) onClose();
              }}
            >
              {label}
            </Button>
          ))}
        </div>
        <FormError>{error}</FormError>
      </DialogContent>
    </Dialog>
  );
}
