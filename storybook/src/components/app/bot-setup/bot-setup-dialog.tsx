import type { ReactNode } from 'react';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { EDITOR, focusOnceThere } from '#storybook/src/lib/focus-once-there.ts';

const CHAT = 'bot-setup-chat';

type BotSetupDialogProps = {
  /** The name of the bot that is being changed; none for a new one. */
  readonly editing?: string | undefined;
  readonly onClose: () => void;
  /** Stands beside the chat where there is room. */
  readonly draft?: ReactNode;
  /** The chat with Setup, which has the button that closes the dialog. */
  readonly children?: ReactNode;
};

/** Where one makes or changes a bot by talking. */
export const BotSetupDialog = ({ editing, onClose, draft, children }: BotSetupDialogProps) => (
  <Dialog open onOpenChange={(open) => !open && onClose()}>
    <DialogContent
      showCloseButton={false}
      initialFocus={`[data-slot="${CHAT}"] ${EDITOR}`}
      className={cn(
        'flex h-[min(40rem,calc(var(--visual-viewport-height,100dvh)-4rem))] max-w-144 overflow-hidden p-0',
        draft && 'md:max-w-224',
      )}
    >
      <DialogTitle className="sr-only">
        {editing ? `Change ${editing}` : 'Set up a bot'}
      </DialogTitle>
      <DialogDescription className="sr-only">
        {editing
          ? `Say what to change about ${editing}.`
          : 'Say what the bot should do. Setup makes it and adds it to your server.'}
      </DialogDescription>
      <div ref={focusOnceThere} data-slot={CHAT} className="flex min-h-0 min-w-0 flex-1 flex-col">
        {children}
      </div>
      {draft && <div className="flex w-80 shrink-0 flex-col border-s max-md:hidden">{draft}</div>}
    </DialogContent>
  </Dialog>
);
