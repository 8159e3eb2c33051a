import type { ReactNode } from 'react';
import { go } from '#src/address.ts';
import { closeSettings } from '#src/settings-state.ts';
import { MessageNavigation } from '#storybook/src/lib/message-text/contexts.ts';

type LeadingAwayProps = { onLeave: () => void; children: ReactNode };

/** Around a conversation that lies over the workspace: its links lead to what is beneath. */
export function LeadingAway({ onLeave, children }: LeadingAwayProps) {
  const navigate = (path: string) => {
    onLeave();
    closeSettings();
    go(path);
  };
  return <MessageNavigation value={navigate}>{children}</MessageNavigation>;
}
