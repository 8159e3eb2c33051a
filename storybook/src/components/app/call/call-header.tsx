/*
 * Lays out the bar above a call: the frame's controls, an icon, the title, a status, further
 * actions and a button to close. It keeps no state and leaves closing to its caller.
 */
import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import {
  PaneHeader,
  PaneHeaderIcon,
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
  /**
   * When it is absent the topic is still rendered, only empty, whereas a missing icon drops its
   * wrapper too.
   */
  readonly status?: string | undefined;
  readonly actions?: ReactNode;
  /**
   * Has to be given, because the button shows only a cross and takes its name from here.
   */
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
    {icon && <PaneHeaderIcon>{icon}</PaneHeaderIcon>}
    <PaneHeaderTitle>{title}</PaneHeaderTitle>
    <PaneHeaderTopic divider={false}>{status}</PaneHeaderTopic>
    {actions}
    <Button variant="ghost" size="icon" label={closeLabel} onClick={() => onClose()}>
      <X />
    </Button>
  </PaneHeader>
);
