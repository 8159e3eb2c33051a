import { Inbox } from 'lucide-react';
import { useState } from 'react';
import { LiveInbox } from '#src/inbox/live-inbox.tsx';
import { entriesOf } from '#src/workspace/features.ts';
import { useHeaderPanel } from '#src/workspace/header-panel.ts';
import type { ChannelButton, InboxTab } from '#src/workspace/regions.ts';
import { useUnread } from '#src/workspace/unread.ts';
import { ChannelPanelPopover } from '#storybook/src/components/app/panels/channel-panel-popover.tsx';
import { UnreadDot } from '#storybook/src/components/ui/unread-dot.tsx';

export const InboxButton: ChannelButton = ({ channel }) => {
  const panel = useHeaderPanel('inbox', channel._id);
  const [tab, setTab] = useState('mentions');
  const news = useNews();
  return (
    <ChannelPanelPopover
      icon={Inbox}
      label="Inbox"
      {...panel}
      initialFocus='[role="tab"][aria-selected="true"]'
      indicator={news && <UnreadDot mention label={news} className="absolute end-1.5 top-1.5" />}
      className="h-[min(35rem,80vh,var(--available-height))]"
    >
      <LiveInbox tab={tab} onTabChange={setTab} onClose={() => panel.onOpenChange(false)} />
    </ChannelPanelPopover>
  );
};

/** Each channel has a header of its own. Between two of them, the dot would stop and begin to listen anew. */
export function KeepNews() {
  useNews();
  return null;
}

/** What the dot says: "New project attention and unread mentions", say. */
function useNews(): string | undefined {
  const mentioned = useUnread(({ mentions }) => mentions.length > 0);
  const news = entriesOf('inboxTabs').flatMap(({ entry }: { entry: InboxTab }) => {
    // biome-ignore lint/correctness/useHookAtTopLevel: the entries are the same at each drawing
    return entry.useNews() ?? [];
  });
  if (!mentioned) return news[0];
  return news.length ? `${news[0]} and unread mentions` : 'You were mentioned';
}
