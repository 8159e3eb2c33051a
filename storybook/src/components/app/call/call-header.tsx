import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import {
  PaneHeader,
  PaneHeaderTitle,
  PaneHeaderTopic,
} from '#storybook/src/components/app/frame/pane-header.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';

type CallHeaderProps = {
  /** The frame's own controls. */
  readonly leading?: ReactNode;
  /** What kind of call it is, where a channel has its mark. */
  readonly icon?: ReactNode;
  readonly title: string;
  readonly status?: string | undefined;
  readonly actions?: ReactNode;
  readonly closeLabel: string;
  readonly onClose: () => void;
};

export const CallHeader = ({
  leading,
  icon,
  title,
  status,
  actions,
  closeLabel,
  onClose,
}: CallHeaderProps) => (
  <PaneHeader>
    {leading}
    {icon && (
      <span
        aria-hidden="true"
        className="me-[calc(var(--gap)-2px)] grid w-face shrink-0 place-items-center text-muted-foreground [&_.lucide]:size-4.5"
      >
        {icon}
      </span>
    )}
    <PaneHeaderTitle>{title}</PaneHeaderTitle>
    <PaneHeaderTopic divider={false}>{status}</PaneHeaderTopic>
    {actions}
    <Button variant="ghost" size="icon" label={closeLabel} onClick={() => onClose()}>
      <X />
    </Button>
  </PaneHeader>
);
