import type { ReactNode } from 'react';
import { focusComposer } from '#src/workspace/focus-composer.ts';
import { openPath } from '#src/workspace/open-place.ts';
import { readRoute } from '#src/workspace/place-store.ts';
import { MessageNavigation } from '#storybook/src/lib/message-text/contexts.ts';

type LeadingAwayProps = { onLeave: () => void; children: ReactNode };

/** Around a conversation that lies over the workspace: its links lead to what is beneath. */
export function LeadingAway({ onLeave, children }: LeadingAwayProps) {
  const navigate = (path: string) => {
    onLeave();
    openPath(path);
    // The link goes with the conversation, and would leave the focus anywhere.
    focusComposer(readRoute(path).cid);
  };
  return <MessageNavigation value={navigate}>{children}</MessageNavigation>;
}
