/*
 * Shows a bot's link to copy and, below it, a way to mail it. While the link is undefined, a
 * waiting note stands where the mail form will be, and the form is mounted once the link is there.
 * The copy field is rendered in both states, so focus can begin there.
 */
import { CopyField } from '#storybook/src/components/app/copy-field.tsx';
import {
  type InviteByMail,
  ShareWithFriends,
} from '#storybook/src/components/app/share-bot/share-with-friends.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';

/**
 * The dialog has no open state of its own: it is open for as long as it is rendered, and the
 * caller ends it by no longer rendering it.
 */
type ShareBotDialogProps = {
  readonly name: string;
  /** Nothing while it is being made. */
  readonly link: string | undefined;
  readonly onCopy: (link: string) => Promise<unknown>;
  /**
   * Passed on to the form untouched. It takes addresses alone, so the caller has to know which bot
   * and link are meant.
   */
  readonly onInvite: InviteByMail;
  /**
   * Called only when the dialog asks to close; a change to open is ignored.
   */
  readonly onClose: () => void;
};

/** Hands copies of a bot to others. */
export const ShareBotDialog = ({ name, link, onCopy, onInvite, onClose }: ShareBotDialogProps) => (
  <Dialog open onOpenChange={(open) => !open && onClose()}>
    <DialogContent initialFocus="[data-copy]">
      <DialogHeader>
        <DialogTitle>Share {name}</DialogTitle>
        <DialogDescription>
          Anyone with the link gets their own copy of {name} as it is now: its job, model, routing
          instructions, routines and connectors. Your sign-ins and its memory stay with you.
        </DialogDescription>
      </DialogHeader>
      <div data-agent-secret="">
        <CopyField label="Bot link" value={link} onCopy={onCopy} />
      </div>
      <section className="mt-5 flex min-w-0 flex-col gap-2.5 border-t pt-4">
        <h3 className="font-medium text-note">Or email it to friends</h3>
        {link === undefined ? (
          // As high as the form, which would push "Copy" from under the pointer.
          <p
            role="status"
            className="flex min-h-29 items-center justify-center gap-2 text-muted-foreground text-note"
          >
            <QuietSpinner />
            Making the link…
          </p>
        ) : (
          <ShareWithFriends name={name} onInvite={onInvite} />
        )}
      </section>
    </DialogContent>
  </Dialog>
);
