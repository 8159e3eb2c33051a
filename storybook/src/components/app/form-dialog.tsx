import type { ReactNode } from 'react';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  closeUnless,
  Dialog,
  DialogCancel,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { useRun } from '#storybook/src/hooks/use-run.ts';

type FormDialogProps = {
  readonly title: string;
  readonly description?: string | undefined;
  /** What the main button says. */
  readonly action: string;
  /** What was written will do. */
  readonly ready?: boolean;
  /** What a bot has to ask before it presses the main button. */
  readonly confirm: string;
  /** What is said where the failure has no words of its own. */
  readonly failed?: string;
  readonly className?: string;
  /** Another answer, in the place of "Cancel". */
  readonly other?: { label: string; confirm: string; onSubmit: () => unknown };
  readonly onSubmit: () => unknown;
  readonly onClose: () => void;
  /** The fields; while it is sent, they can be read alone. */
  readonly children: (sending: boolean) => ReactNode;
};

/** Asks for something and sends it. It closes once that went through; until then, all that was written stays. */
export function FormDialog({
  title,
  description,
  action,
  ready = true,
  confirm,
  failed = 'Something went wrong.',
  className,
  other,
  onSubmit,
  onClose,
  children,
}: FormDialogProps) {
  const { busy, error, run } = useRun(failed);
  const send = async (submit: () => unknown) => {
    if (await run(async () => submit())) onClose();
  };
  return (
    <Dialog open onOpenChange={closeUnless(busy, onClose)}>
      <DialogContent initialFocus="input" className={className}>
        <form onSubmit={(event) => event.preventDefault()}>
          <DialogHeader>
            <DialogTitle>{title}</DialogTitle>
            {description && <DialogDescription>{description}</DialogDescription>}
          </DialogHeader>
          <div className="grid grid-cols-1 gap-3.5">
            {children(busy)}
            <FormError>{error}</FormError>
          </div>
          <DialogFooter>
            {other ? (
              <Button
                variant="outline"
                disabled={busy}
                data-agent-confirm={other.confirm}
                onClick={() => send(other.onSubmit)}
              >
                {other.label}
              </Button>
            ) : (
              <DialogCancel disabled={busy} />
            )}
            <Button
              type="submit"
              data-agent-confirm={confirm}
              disabled={!ready}
              onClick={() => send(onSubmit)}
            >
              {action}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
