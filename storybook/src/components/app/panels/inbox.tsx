/*
 * Shows mentions and unread rooms in tabs, next to further tabs that the owner supplies
 * ready-made. The owner holds the open tab, the lists and their loading state; nothing is stored
 * here. Both built-in tabs pass the same props to one component, which picks its own list by name
 * and shows a failure, a spinner, an empty note or the cards. Opening an entry or marking it read
 * goes back to the owner by the entry's key.
 */
import { AtSign, CheckCheck, Inbox as InboxIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';
import { OfflineNote } from '#storybook/src/components/app/frame/offline-note.tsx';
import { LoadFailedPanel } from '#storybook/src/components/app/load-failed.tsx';
import {
  PanelHeader,
  PanelList,
} from '#storybook/src/components/app/panels/channel-panel-popover.tsx';
import {
  MessageCard,
  type MessageCardContent,
} from '#storybook/src/components/app/panels/message-card.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Spinner } from '#storybook/src/components/ui/spinner.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#storybook/src/components/ui/tabs.tsx';

/** Its key is a mention's message or an unread room. */
export type InboxEntry = MessageCardContent & { key: string };

/**
 * Keeps one value for each of the two lists, so that one can have failed or be loading while the
 * other is shown.
 */
type Lists<Of> = { mentions: Of; unreads: Of };

type InboxProps = {
  /** "mentions", "unreads", or that of one of the others. */
  tab: string;
  onTabChange: (tab: string) => void;
  /** Further tabs. */
  others?: readonly { tab: string; label: string; content: ReactNode }[];
  /** Absent until they have come. */
  entries: Lists<readonly InboxEntry[] | undefined>;
  /**
   * Matters only while the list is absent; entries that have come stay on show after a failure.
   */
  failed: Lists<boolean>;
  retrying: boolean;
  offline: boolean;
  onRetry: () => void;
  onOpen: (key: string) => void;
  onMarkRead: (key: string) => void;
};

/**
 * One array shared by all renders. Being of `never`, it fits as the default for a list of any
 * type.
 */
const NONE: readonly never[] = [];

/** What speaks to the person, and what is new. */
export function Inbox({ tab, onTabChange, others = NONE, ...lists }: InboxProps) {
  // An empty value from the tabs is dropped, so the owner hears only of a tab that was named.
  return (
    <Tabs
      value={tab}
      onValueChange={(next) => next && onTabChange(next as string)}
      className="min-h-0 flex-1 gap-0"
    >
      <PanelHeader
        icon={InboxIcon}
        controls={
          <TabsList aria-label="Show">
            <TabsTrigger value="mentions">Mentions</TabsTrigger>
            <TabsTrigger value="unreads">Unreads</TabsTrigger>
            {others.map(({ tab: each, label }) => (
              <TabsTrigger key={each} value={each}>
                {label}
              </TabsTrigger>
            ))}
          </TabsList>
        }
      >
        Inbox
      </PanelHeader>
      <TabsContent value="mentions" className={LIST}>
        <PanelList>
          <Entries of="mentions" {...lists} />
        </PanelList>
      </TabsContent>
      <TabsContent value="unreads" className={LIST}>
        <PanelList>
          <Entries of="unreads" {...lists} />
        </PanelList>
      </TabsContent>
      {others.map(({ tab: each, content }) => (
        <TabsContent key={each} value={each} className={LIST}>
          {content}
        </TabsContent>
      ))}
    </Tabs>
  );
}

/** Each reaches the edges of the panel, and so does its focus ring. */
const LIST = 'focus-visible:-outline-offset-2 flex min-h-0 rounded-b-xl';

/**
 * Keyed like the lists, so `of` picks the fitting note.
 */
const EMPTY = {
  mentions: (
    <EmptyPanel
      icon={<AtSign />}
      title="No mentions yet"
      description="Messages that @mention you, in any server or DM, show up here."
    />
  ),
  unreads: (
    <EmptyPanel
      icon={<CheckCheck />}
      title="All caught up"
      description="Servers and DMs with unread messages show up here."
    />
  ),
};

type EntriesProps = Omit<InboxProps, 'tab' | 'onTabChange' | 'others'> & {
  of: 'mentions' | 'unreads';
};

/**
 * Decides in order: entries first, then failure, then waiting. An empty list counts as having
 * come, so it gets its note and not the spinner. `retry` is what is left of the props, `retrying`
 * and `onRetry`.
 */
function Entries({ of, entries, failed, offline, onOpen, onMarkRead, ...retry }: EntriesProps) {
  const shown = entries[of];
  if (!shown && failed[of]) return <LoadFailedPanel what={`your ${of}`} {...retry} />;
  if (!shown) return <Spinner className="m-8 self-center text-muted-foreground" />;
  // The key is taken out of each entry, as React doesn't pass it on to the card; the callbacks use
  // it instead. "Mark read" is only made transparent until the card is hovered, so the keyboard
  // can still reach it, and focus shows it.
  return (
    <>
      {offline && <OfflineNote />}
      {shown.length === 0 && EMPTY[of]}
      {shown.map(({ key, ...entry }, index) => (
        <MessageCard
          key={key}
          {...entry}
          index={index}
          onClick={() => onOpen(key)}
          actions={
            of === 'unreads' && (
              <Button
                variant="outline"
                size="xs"
                aria-label={`Mark ${placeOf(entry)} read`}
                onClick={() => onMarkRead(key)}
                className="bg-popover opacity-0 focus-visible:opacity-100 group-hover/card:opacity-100"
              >
                Mark read
              </Button>
            )
          }
        />
      ))}
    </>
  );
}

/**
 * Names the entry for the button's label. A thread goes first, then the author of a direct
 * message, then the channel: without a thread or `dm`, "general" gives "Mark #general read".
 */
const placeOf = ({ thread, dm, author, channel }: MessageCardContent) =>
  thread ?? (dm ? author.name : `#${channel}`);
