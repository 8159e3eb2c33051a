/*
 * Offers a link that opens a dialog with a saved text, to be read or copied whole. Whether it is
 * open belongs to the caller, while the outcome of copying lives in the body of the dialog. The
 * body is keyed by the text, so that outcome can't carry over from one text to another.
 */
import { Check, Copy } from 'lucide-react';
import { Alert, AlertTitle } from '#storybook/src/components/ui/alert.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  DialogTrigger,
} from '#storybook/src/components/ui/dialog.tsx';
import { useCopy } from '#storybook/src/hooks/use-copy.ts';

type SavedBotRequestProps = {
  /**
   * Drawn as plain text with its line breaks and spaces kept, and copied just as it is.
   */
  text: string;
  /**
   * Goes together with onOpenChange: the dialog only asks for a change, and stays as it is until
   * the caller passes the new value.
   */
  open: boolean;
  onOpenChange: (open: boolean) => void;
};

/** What a bot was made with, word by word. */
export const SavedBotRequest = ({ text, open, onOpenChange }: SavedBotRequestProps) => (
  <Dialog open={open} onOpenChange={onOpenChange}>
    <DialogTrigger
      render={<Button variant="link" className="h-auto rounded-xs px-0 text-caption" />}
    >
      View saved request
    </DialogTrigger>
    <DialogContent>
      {/* Opened again, or with another text, nothing is copied yet. */}
      <Request key={text} text={text} />
    </DialogContent>
  </Dialog>
);

/**
 * A component of its own, so that the state of useCopy is made and dropped with it.
 */
function Request({ text }: { text: string }) {
  // The promise of copy isn't waited for; its outcome is read from the two flags. failed adds the
  // alert above the button, which stays there for another try.
  const { copied, failed, copy } = useCopy();
  return (
    <>
      <DialogHeader>
        <DialogTitle>Saved request</DialogTitle>
        <DialogDescription>
          As saved in this creation message. Older messages may contain only an excerpt.
        </DialogDescription>
      </DialogHeader>
      <section
        // biome-ignore lint/a11y/noNoninteractiveTabindex: a long one is read by scrolling
        tabIndex={0}
        aria-label="Saved request text"
        className="max-h-[60dvh] overflow-y-auto rounded-lg bg-muted px-3.5 py-2.75"
      >
        <p dir="auto" className="wrap-anywhere whitespace-pre-wrap">
          {text}
        </p>
      </section>
      {failed && (
        <Alert variant="destructive" className="mt-3">
          <AlertTitle>Couldn't copy. Select the text, or try again.</AlertTitle>
        </Alert>
      )}
      <DialogFooter>
        <Button variant="outline" onClick={() => void copy(text)}>
          {copied ? <Check /> : <Copy />}
          {copied ? 'Copied' : 'Copy saved request'}
        </Button>
      </DialogFooter>
    </>
  );
}
