import { CopyField } from '#storybook/src/components/app/copy-field.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';

type ResetCodeDialogProps = {
  readonly name: string;
  /** Nothing while it is being made. */
  readonly code: string | undefined;
  readonly onCopy: (text: string) => Promise<unknown>;
  readonly onClose: () => void;
};

/** A way back in for somebody without an e-mail, handed on by whoever runs the server. */
export const ResetCodeDialog = ({ name, code, onCopy, onClose }: ResetCodeDialogProps) => (
  <Dialog open onOpenChange={(open) => open || onClose()}>
    <DialogContent data-agent-hidden="" initialFocus="[data-copy]">
      <DialogHeader>
        <DialogTitle>Reset code for {name}</DialogTitle>
        <DialogDescription>
          Send {name} this code in a message or a call. They type it under "Forgot password?" on the
          sign-in screen and pick a new password. It works once, for a day.
        </DialogDescription>
      </DialogHeader>
      <CopyField label="Reset code" value={code} onCopy={onCopy} />
    </DialogContent>
  </Dialog>
);
