/*
 * Shows the kinds of toast, each behind a button that fires it with fixed text. The calls only
 * raise the toast; a toaster mounted elsewhere has to draw it.
 */
import { Button } from '#storybook/src/components/ui/button.tsx';
import { toast } from '#storybook/src/lib/toast.ts';
import type { Examples } from '#storybook/widgets/example.ts';

export const examples: Examples = {
  // Nothing shows until a button is pressed.
  Toast: () => (
    <div className="flex flex-wrap gap-2">
      <Button
        variant="outline"
        onClick={() => {
          // The undo handler is empty: the button is there for its look.
          toast.success('Thread archived', { action: { label: 'Undo', onClick() {} } });
        }}
      >
        Archive
      </Button>
      <Button
        variant="outline"
        onClick={() => {
          toast.error("Couldn't rename the channel.", {
            description: 'Check your connection, and try again in a moment.',
          });
        }}
      >
        Rename
      </Button>
      <Button
        variant="outline"
        onClick={() => {
          toast.warning('The label roll is nearly empty.');
        }}
      >
        Print
      </Button>
      <Button
        variant="outline"
        onClick={() => {
          // The only one with both a cancel and an action button, and the only one that sets its
          // own duration.
          toast('Maud Okafor', {
            description: 'Incoming call',
            duration: 60_000,
            cancel: { label: 'Decline', onClick() {} },
            action: { label: 'Answer', onClick() {} },
          });
        }}
      >
        Call me
      </Button>
      <Button
        variant="outline"
        onClick={() => {
          toast.loading('Getting ready to share…');
        }}
      >
        Share
      </Button>
    </div>
  ),
};
