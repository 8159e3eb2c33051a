/*
 * Shows a button that opens a dialog for a job, and hands what is submitted there to onRemix. The
 * dialog is mounted only while it is open, so each opening starts with fresh component state.
 */
import { CopyPlus } from 'lucide-react';
import { useState } from 'react';
import { NameDialog } from '#storybook/src/components/app/name-dialog.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';

type RemixProps = {
  /**
   * Goes only into the dialog's title and description; the button just says "Remix".
   */
  readonly name: string;
  /** Rejects where it fails: the job stays in its field then. */
  readonly onRemix: (job: string) => Promise<unknown>;
  /**
   * Styles the button, not the dialog.
   */
  readonly className?: string;
};

/** Starts a new bot from what another one has. */
export function Remix({ name, onRemix, className }: RemixProps) {
  const [open, setOpen] = useState(false);
  return (
    <>
      <Button size="sm" variant="outline" onClick={() => setOpen(true)} className={className}>
        <CopyPlus className="size-3.5" />
        Remix
      </Button>
      {open && (
        <NameDialog
          title={`Remix ${name}`}
          description={`A new bot starts with a copy of ${name}'s files and works on its own job. ${name} keeps going as it was.`}
          placeholder="Make it dark, and add a high score"
          action="Remix"
          onSubmit={onRemix}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  );
}
