/*
 * Shows the people one can message in two tabs, those online and all of them, each with a button
 * that starts a chat. `Friends` filters the one list it is given and hands each tab its share,
 * along with the loading state. `People` then decides between failure, spinner, empty panel and
 * list, and `Row` draws one person.
 */
import { MessageCircle, Users } from 'lucide-react';
import type { ReactNode } from 'react';
import { VList } from 'virtua';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';
import { LoadFailedPanel } from '#storybook/src/components/app/load-failed.tsx';
import { STATUS_LABEL } from '#storybook/src/components/app/member-avatar.tsx';
import {
  MemberGroupLabel,
  MemberIdentity,
} from '#storybook/src/components/app/member-identity.tsx';
import { PaneHeader, PaneHeaderTitle } from '#storybook/src/components/app/pane-header.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Spinner } from '#storybook/src/components/ui/spinner.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#storybook/src/components/ui/tabs.tsx';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

/**
 * `id` is what `onMessage` gets and what keys the row; `member` is only for show.
 */
export type Friend = { readonly id: string; readonly member: MemberLook };

type FriendsProps = {
  /** Nothing while they load. */
  readonly friends: readonly Friend[] | undefined;
  /** Loading them has failed, and goes on. */
  readonly failed?: boolean;
  /**
   * Matters only together with `failed` and while there is no list, as the failure panel alone
   * gets it.
   */
  readonly retrying?: boolean;
  readonly onRetry?: () => void;
  /** Before the title. */
  readonly leading?: ReactNode;
  readonly onMessage: (id: string) => void;
};

/** Everybody who shares a server with the person. */
export function Friends({ friends, leading, onMessage, ...loading }: FriendsProps) {
  // Stays undefined while `friends` is, so this tab shows the spinner too. An empty array here
  // would claim that nobody is online before anyone has loaded.
  const online = friends?.filter(({ member }) => member.online);
  return (
    <Tabs defaultValue="online" className="min-h-0 flex-1 gap-0">
      <PaneHeader>
        {leading}
        <PaneHeaderTitle>Friends</PaneHeaderTitle>
        <TabsList aria-label="Show friends" className="ms-3">
          <TabsTrigger value="online">Online</TabsTrigger>
          <TabsTrigger value="all">All</TabsTrigger>
        </TabsList>
      </PaneHeader>
      <TabsContent value="online" className="flex min-h-0 flex-col">
        <People
          {...loading}
          label="Online"
          people={online}
          onMessage={onMessage}
          nobody={{
            title: "Nobody's online right now",
            description: 'People you share a server with show up here when they open Plenora.',
          }}
        />
      </TabsContent>
      <TabsContent value="all" className="flex min-h-0 flex-col">
        <People
          {...loading}
          label="All"
          people={friends}
          onMessage={onMessage}
          nobody={{
            title: 'No one here yet',
            description: 'Join or create a server, and everyone in it shows up here to message.',
          }}
        />
      </TabsContent>
    </Tabs>
  );
}

/**
 * Shared by both tabs; only `label`, `people` and `nobody` differ between them.
 */
type PeopleProps = Pick<FriendsProps, 'failed' | 'retrying' | 'onRetry' | 'onMessage'> & {
  label: string;
  people: readonly Friend[] | undefined;
  /**
   * Shown when the list has come and is empty. Online this can happen while the other tab has
   * people, hence a text for each.
   */
  nobody: { title: string; description: string };
};

/**
 * The order of the checks matters: a list that is there is shown even if `failed` is set, so a
 * later failure doesn't take away people who have already loaded.
 */
function People({ label, people, nobody, failed, retrying, onRetry, onMessage }: PeopleProps) {
  if (!people) {
    if (failed)
      return <LoadFailedPanel what="your friends" retrying={retrying} onRetry={onRetry} />;
    return <Spinner aria-label="Loading friends" className="m-auto" />;
  }
  // Needs the check above, since undefined has no `length`. Below it the list has at least one
  // person, so the label's count is never 0.
  if (!people.length) return <EmptyPanel icon={<Users />} {...nobody} />;
  return (
    <VList className="min-h-0 flex-1 px-margin py-4">
      <MemberGroupLabel key="label" label={label} count={people.length} className="pb-2" />
      {people.map(({ id, member }) => (
        <Row key={id} member={member} onMessage={() => onMessage(id)} />
      ))}
    </VList>
  );
}

/**
 * A person's own `custom` text takes the place of the status, but only while they are online.
 */
function Row({ member, onMessage }: { member: MemberLook; onMessage: () => void }) {
  // Being offline wins over any `status` that is still set. Someone online without a `status`
  // counts as "online".
  const status = STATUS_LABEL[member.online ? (member.status ?? 'online') : 'offline'];
  return (
    <div className="flex h-13 items-center gap-2 border-border border-t">
      <MemberIdentity
        member={member}
        note={member.online ? (member.custom ?? status) : status}
        muted={!member.online}
      />
      <Button
        variant="secondary"
        size="icon"
        aria-label={`Message ${member.name}`}
        title="Message"
        onClick={onMessage}
        className="rounded-full"
      >
        <MessageCircle />
      </Button>
    </div>
  );
}
