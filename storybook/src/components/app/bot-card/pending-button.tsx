import type { LucideIcon } from 'lucide-react';
import { useTransition } from 'react';
import { Button, type ButtonProps } from '#storybook/src/components/ui/button.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';

type PendingButtonProps = Omit<ButtonProps, 'onClick' | 'children'> & {
  readonly icon: LucideIcon;
  /** Settles also where it fails: whoever gives it says so to the person. */
  readonly onClick: () => Promise<unknown>;
  readonly children: string;
};

/** A button whose icon turns into a spinner for as long as its action takes. */
export function PendingButton({ icon: Icon, onClick, children, ...props }: PendingButtonProps) {
  const [pending, start] = useTransition();
  return (
    <Button
      size="sm"
      {...props}
      disabled={pending}
      focusableWhenDisabled
      onClick={() =>
        start(async () => {
          await onClick();
        })
      }
    >
      {pending ? <QuietSpinner className="size-3.5" /> : <Icon className="size-3.5" />}
      <span className="truncate">{children}</span>
    </Button>
  );
}
