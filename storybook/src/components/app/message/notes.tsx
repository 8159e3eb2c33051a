/** Small lines that say something of a message to the person alone. */
import { Eye } from 'lucide-react';
import { Button } from '#storybook/src/components/ui/button.tsx';

/**
 * Takes off the button's own height and side padding, so that it stands in the line like a word.
 */
const LINK = 'h-auto rounded-xs px-0 text-caption';
/**
 * text-current takes the destructive colour of the alert around it, so the underline is what marks
 * these words as something to press.
 */
const WAY_OUT = 'h-auto rounded-xs px-0 text-current text-note underline';

/**
 * A problem is a whole sentence of its own, since it is put after "Not sent." with a space.
 */
type NotSentLineProps = { problem?: string | undefined; onRetry: () => void; onDelete: () => void };

/**
 * Without a problem, or with an empty one, only "Not sent." is read. As an alert it is announced
 * when it appears, and both ways out stay beside it.
 */
export const NotSentLine = ({ problem, onRetry, onDelete }: NotSentLineProps) => (
  <div role="alert" className="flex flex-wrap items-baseline gap-x-2.5 text-destructive text-note">
    <span className="wrap-anywhere">Not sent.{problem && ` ${problem}`}</span>
    <Button
      variant="link"
      data-agent-confirm="Sends this message as you"
      className={WAY_OUT}
      onClick={onRetry}
    >
      Try again
    </Button>
    <Button
      variant="link"
      className={WAY_OUT}
      data-agent-confirm="Deletes this message"
      onClick={onDelete}
    >
      Delete
    </Button>
  </div>
);

/**
 * Without onDismiss the dot goes along with the button, so that nothing trails after the sentence.
 */
export const OnlyYouNote = ({ onDismiss }: { onDismiss?: (() => void) | undefined }) => (
  <p className="wrap-anywhere mt-1 flex flex-wrap items-center gap-1.5 text-caption text-muted-foreground">
    <Eye className="size-3.5" />
    Only you can see this
    {onDismiss && (
      <>
        {' · '}
        <Button variant="link" className={LINK} onClick={onDismiss}>
          Dismiss
        </Button>
      </>
    )}
  </p>
);
