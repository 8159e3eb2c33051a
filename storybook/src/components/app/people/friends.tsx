/*
 * Shows the people one can message, split into those online and all of them. The chosen tab is the
 * only state; the list shown is worked out from it and `friends` on each render. What stands below
 * the header then follows from that list: absent, empty or filled. Pressing the button in a row
 * hands the friend's id to the owner, who opens the conversation.
 */
import { MessageCircle, Users } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { VList } from 'virtua';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';
import {
  PaneHeader,
  PaneHeaderIcon,
  PaneHeaderTitle,
} from '#storybook/src/components/app/frame/pane-header.tsx';
import { STATUS_LABEL } from '#storybook/src/components/app/people/member-avatar.tsx';
import {
  MemberGroupLabel,
  MemberIdentity,
} from '#storybook/src/components/app/people/member-identity.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Spinner } from '#storybook/src/components/ui/spinner.tsx';
import { Tabs, TabsList, TabsTrigger } from '#storybook/src/components/ui/tabs.tsx';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

type Friend = { id: string; member: MemberLook };

type FriendsProps = {
  /** Absent until they have come. */
  friends: readonly Friend[] | undefined;
  /** In their place, when they couldn't be loaded. */
  failed?: ReactNode;
  /** Before the title. */
  leading?: ReactNode;
  onMessage: (id: string) => void;
};

/**
 * Texts for each tab, whose keys are also the values of the tab triggers. `label` serves as the
 * tab's name and as the heading over its list; the other two appear when that list is empty.
 */
const TABS = {
  online: {
    label: 'Online',
    title: "Nobody's online right now",
    description: 'People you share a server with show up here when they open Plenora.',
  },
  all: {
    label: 'All',
    title: 'No one here yet',
    description: 'Join or create a server, and everyone in it shows up here to message.',
  },
};

/** Everybody one shares a server with. Of many, only those in view are drawn. */
export function Friends({ friends, failed, leading, onMessage }: FriendsProps) {
  // Starts with those online, so a person whose friends are all away first sees that tab's empty
  // text, not the list.
  const [tab, setTab] = useState<keyof typeof TABS>('online');
  const { label, title, description } = TABS[tab];
  // Stays undefined while `friends` is, on both tabs, which is what tells waiting from an empty
  // result. `failed` is looked at only then, so a list that has come is never replaced by it. The
  // VList is keyed by tab: a switch mounts a new one, which doesn't keep the other's scroll
  // position.
  const shown = tab === 'all' ? friends : friends?.filter(({ member }) => member.online);
  return (
    <>
      <PaneHeader>
        {leading}
        <PaneHeaderIcon>
          <Users />
        </PaneHeaderIcon>
        <PaneHeaderTitle className="me-3">Friends</PaneHeaderTitle>
        <Tabs value={tab} onValueChange={(next) => setTab(next as keyof typeof TABS)}>
          <TabsList aria-label="Show friends">
            <TabsTrigger value="online">{TABS.online.label}</TabsTrigger>
            <TabsTrigger value="all">{TABS.all.label}</TabsTrigger>
          </TabsList>
        </Tabs>
      </PaneHeader>
      {!shown &&
        (failed || (
          <div className="grid flex-1 place-items-center">
            <Spinner />
          </div>
        ))}
      {shown?.length === 0 && (
        <EmptyPanel icon={<Users />} title={title} description={description} className="flex-1" />
      )}
      {!!shown?.length && (
        <VList key={tab} className="min-h-0 flex-1 overscroll-contain px-margin py-4">
          <MemberGroupLabel level={2} label={label} count={shown.length} className="pb-1.5" />
          {shown.map((friend) => (
            <FriendRow key={friend.id} {...friend} onMessage={onMessage} />
          ))}
        </VList>
      )}
    </>
  );
}

/**
 * The note is the friend's own words if they have set some, else the name of their status: online
 * with status "dnd" and no words gives "Do Not Disturb".
 */
function FriendRow({ id, member, onMessage }: Friend & Pick<FriendsProps, 'onMessage'>) {
  // `status` defaults to online because it matters only when `online` is true. Whoever is away
  // reads "Offline" whatever their status or words say.
  const { name, online, status = 'online', custom } = member;
  return (
    <div className="-mx-2 flex items-center gap-3 rounded-md px-2 py-1.5 transition-colors hover:bg-accent">
      <MemberIdentity
        member={member}
        muted={!online}
        note={online ? (custom ?? STATUS_LABEL[status]) : STATUS_LABEL.offline}
        avatarClassName="size-10"
        className="gap-3"
      />
      <Button
        variant="secondary"
        size="icon"
        aria-label={`Message ${name}`}
        title="Message"
        onClick={() => onMessage(id)}
        className="rounded-full"
      >
        <MessageCircle />
      </Button>
    </div>
  );
}
