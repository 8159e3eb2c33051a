import type { ReactNode } from 'react';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

type QuestionBoxProps = {
  /** Asks, and says what is lost and what stays. */
  readonly children: ReactNode;
  /** What the button does, in its own words. */
  readonly action: string;
  /** What somebody is asked whose agent wants to press it. */
  readonly agentConfirm: string;
  /** What the button says that takes it back. */
  readonly keep: string;
  readonly busy: boolean;
  readonly className?: string;
  /** Tells whether it went through: if not, the question stays. */
  readonly onConfirm: () => Promise<boolean>;
  readonly onClose: () => void;
};

/** Asks in the place of the button that was pressed, where a dialog would be too much. */
export const QuestionBox = ({ children, className, busy, ...props }: QuestionBoxProps) => (
  <div className={cn('flex flex-col rounded-lg bg-destructive-soft px-3.5 py-3', className)}>
    <p className="wrap-anywhere text-pretty text-note">{children}</p>
    <div className="flex flex-wrap gap-2">
      <Button
        variant="destructive"
        size="sm"
        disabled={busy}
        focusableWhenDisabled
        data-agent-confirm={props.agentConfirm}
        onClick={async () => {
          if (await props.onConfirm()) props.onClose();
        }}
      >
        {props.action}
      </Button>
      <Button variant="ghost" size="sm" autoFocus disabled={busy} onClick={props.onClose}>
        {props.keep}
      </Button>
    </div>
  </div>
);
