import { jumpToPin } from '#src/pins/jump-to-pin.ts';
import { Pins } from '#src/pins/pins-button.tsx';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { Dialog, DialogContent } from '#storybook/src/components/ui/dialog.tsx';

type PinsDialogProps = { channelId: string; onClose: () => void };

/** For a chat whose header has no room for the button that they else hang from. */
export const openPins = (channelId: string) => openDialog(PinsDialog, { channelId });

const PinsDialog = ({ channelId, onClose }: PinsDialogProps) => (
  <Dialog open onOpenChange={(open) => open || onClose()}>
    <DialogContent size="search" aria-label="Pinned messages" className="max-w-105">
      <Pins
        channelId={channelId}
        onJump={(message) => {
          jumpToPin(message);
          onClose();
        }}
      />
    </DialogContent>
  </Dialog>
);
