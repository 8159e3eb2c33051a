import type { ReactNode } from 'react';
import { Button } from '#storybook/src/components/ui/button.tsx';

type AccountFormProps = {
  /** What is typed will do, and nothing runs. */
  readonly ready: boolean;
  readonly onSubmit: () => void;
  readonly className?: string | undefined;
  readonly children: ReactNode;
};

/** Bots may neither read nor fill it. Enter sends it once it is ready. */
export const AccountForm = ({ ready, onSubmit, className, children }: AccountFormProps) => (
  <form
    noValidate
    data-agent-hidden=""
    className={className}
    onSubmit={(event) => {
      event.preventDefault();
      if (ready) onSubmit();
    }}
  >
    {children}
  </form>
);

type SubmitProps = {
  readonly ready: boolean;
  readonly busy: boolean;
  readonly children: string;
};

export const Submit = ({ ready, busy, children }: SubmitProps) => (
  <Button
    type="submit"
    size="lg"
    disabled={!ready}
    // A press that was taken doesn't take the focus along.
    focusableWhenDisabled={busy}
    data-pending={busy ? '' : undefined}
  >
    {children}
  </Button>
);

type LinkButtonProps = {
  readonly disabled?: boolean | undefined;
  readonly expanded?: boolean | undefined;
  readonly onClick: () => unknown;
  readonly children: string;
};

export const LinkButton = ({ disabled, expanded, onClick, children }: LinkButtonProps) => (
  <Button
    variant="link"
    disabled={disabled}
    aria-expanded={expanded}
    onClick={() => onClick()}
    className="px-0"
  >
    {children}
  </Button>
);
