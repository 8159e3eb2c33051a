import type { ReactNode } from 'react';
import { openPath } from '#src/workspace/open-place.ts';
import { MessageNavigation } from '#storybook/src/lib/message-text/contexts.ts';

type LeadingAwayProps = { onLeave: () => void; children: ReactNode };

/** Around a conversation that lies over the workspace: its links lead to what is beneath. */
export function LeadingAway({ onLeave, children }: LeadingAwayProps) {
  const navigate = (path: string) => {
    onLeave();
    openPath(path);
  };
  return <MessageNavigation value={navigate}>{children}</MessageNavigation>;
}
