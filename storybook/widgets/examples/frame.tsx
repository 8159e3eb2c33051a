/*
 * Fills the surroundings of a conversation with sample people, channels and threads: dialogs,
 * menus, side panels, lists and search. One people array feeds the dialogs, the command list and
 * the friends list, so a change to it shows in each. Small components hold state where a part is
 * controlled from outside: which dialog is open, the search text and the Inbox tab. The remaining
 * callbacks are no-ops, so a choice made in a dialog or panel is not kept here.
 */
import { Hammer } from 'lucide-react';
import { useState } from 'react';
import { CategoryDialog } from '#storybook/src/components/app/channels/category-dialog.tsx';
import { ChannelAccessDialog } from '#storybook/src/components/app/channels/channel-access-dialog.tsx';
import { SlowModeDialog } from '#storybook/src/components/app/channels/slow-mode-dialog.tsx';
import { ConfirmDialog } from '#storybook/src/components/app/confirm-dialog.tsx';
import { QuickSwitcher } from '#storybook/src/components/app/finding/quick-switcher.tsx';
import { StatusMenuContent, UserBar } from '#storybook/src/components/app/frame/user-bar.tsx';
import { Inbox } from '#storybook/src/components/app/panels/inbox.tsx';
import { PinsPanel } from '#storybook/src/components/app/panels/pins-panel.tsx';
import { ThreadsPanel } from '#storybook/src/components/app/panels/threads-panel.tsx';
import { Friends } from '#storybook/src/components/app/people/friends.tsx';
import { MemberList } from '#storybook/src/components/app/people/member-list.tsx';
import { SearchField } from '#storybook/src/components/app/search-field.tsx';
import { MenuOfName, ServerMenu } from '#storybook/src/components/app/servers/server-menu.tsx';
import { ServerWelcome } from '#storybook/src/components/app/servers/server-welcome.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  Command,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
} from '#storybook/src/components/ui/command.tsx';
import { Item, ItemActions, ItemContent, ItemTitle } from '#storybook/src/components/ui/item.tsx';
import type { Examples } from '#storybook/widgets/example.ts';
import { maud, pip, priya, tomasz, yusuf } from '#storybook/widgets/people.ts';

const nothing = () => {};
/**
 * The name doubles as the id, so names must be distinct: the id is a React key in the command
 * list. Channel access builds its viewer from the same name with a user: prefix.
 */
const people = [maud, tomasz, yusuf, priya].map((member) => ({ id: member.name, member }));

/**
 * Entries are functions, not elements, so a dialog is created only once it is asked for, and each
 * receives the onClose that Dialogs supplies. The keys are also the button texts, so a new entry
 * gets its button with no further change.
 */
const DIALOGS = {
  'Quick switcher': (onClose: () => void) => (
    <QuickSwitcher
      dms={people}
      text={[{ id: 'c1', name: 'tool-library', server: 'Harbour Lane Workshop', unread: true }]}
      voice={[{ id: 'c2', name: 'Workbench', server: 'Harbour Lane Workshop' }]}
      servers={[]}
      people={[]}
      onGo={nothing}
      onClose={onClose}
    />
  ),
  'Channel access': (onClose: () => void) => (
    <ChannelAccessDialog
      name="keyholders"
      project={false}
      serverId="s1"
      access={{ private: true, viewers: [`user:${maud.name}`] }}
      people={people}
      onSave={nothing}
      onClose={onClose}
    />
  ),
  // current is plain text that repeats an entry of categories, so rename the two together.
  Category: (onClose: () => void) => (
    <CategoryDialog
      channel="#compost"
      categories={['Garden', 'Making']}
      current="Garden"
      onPick={nothing}
      onClose={onClose}
    />
  ),
  'Slow mode': (onClose: () => void) => (
    <SlowModeDialog channel="general" current={0} onPick={nothing} onClose={onClose} />
  ),
  'Leave server': (onClose: () => void) => (
    <ConfirmDialog
      title="Leave Harbour Lane?"
      description="You need a new invite to come back."
      action="Leave server"
      onConfirm={nothing}
      onClose={onClose}
    />
  ),
};

/**
 * Keeps at most one dialog mounted. A click stores a key of DIALOGS, the next render calls that
 * entry, and the onClose passed to it sets the state back to undefined, which unmounts the dialog.
 * Opening it again therefore mounts a new one instead of bringing back the old one's state.
 */
function Dialogs() {
  const [open, setOpen] = useState<keyof typeof DIALOGS>();
  // Object.keys is typed as string[], so the cast is needed to index DIALOGS; it holds because the
  // object is a literal and nothing adds keys to it. The check on open keeps the lookup from
  // running before a first click and after a close.
  return (
    <div className="flex flex-wrap gap-2">
      {(Object.keys(DIALOGS) as (keyof typeof DIALOGS)[]).map((name) => (
        <Button key={name} variant="outline" aria-haspopup="dialog" onClick={() => setOpen(name)}>
          {name}
        </Button>
      ))}
      {open && DIALOGS[open](() => setOpen(undefined))}
    </div>
  );
}

/**
 * SearchField is controlled: typed text goes out through setValue and comes back as value. With a
 * constant in place of the state, the text handed back would stay "oak".
 */
function Search() {
  const [value, setValue] = useState('oak');
  return <SearchField label="Search settings" value={value} onValueChange={setValue} />;
}

/**
 * Keeps the selected Inbox tab, beginning with mentions. That tab has one entry and unreads has
 * none, so switching shows a filled list and an empty one.
 */
function Mentions() {
  const [tab, setTab] = useState('mentions');
  // Date.UTC counts months from 0, so the 4 is May. A fixed moment in UTC keeps the entry the same
  // at every render, unlike one taken from the clock.
  const entry = {
    key: 'm1',
    author: maud,
    at: Date.UTC(2024, 4, 3),
    text: '@Lena could you take the lending desk?',
    channel: 'tool-library',
  };
  // The fixed height bounds the panel, and hiding the overflow clips its content to the rounded
  // corners.
  return (
    <div className="h-72 overflow-hidden rounded-xl bg-popover shadow-float">
      <Inbox
        tab={tab}
        onTabChange={setTab}
        entries={{ mentions: [entry], unreads: [] }}
        failed={{ mentions: false, unreads: false }}
        retrying={false}
        offline={false}
        onRetry={nothing}
        onOpen={nothing}
        onMarkRead={nothing}
      />
    </div>
  );
}

/**
 * Entries that need hooks are separate components: Dialogs and Mentions are passed by reference,
 * and Search is placed as an element, so its state belongs to it and not to the entry around it.
 * In the member list, maud is spread into a new object to add a note, which leaves the shared
 * person untouched for the other entries.
 */
export const examples: Examples = {
  'Dialogs of the frame': Dialogs,

  // A person's id is their name, so it can serve as key, value and visible text at once. checked
  // compares it with maud's name, which marks exactly one row as long as names are distinct.
  Command: () => (
    <Command className="rounded-lg inset-ring inset-ring-border">
      <CommandInput aria-label="Find someone" placeholder="Find someone" />
      <CommandList className="max-h-40" aria-label="People">
        <CommandGroup heading="People">
          {people.map(({ id }) => (
            <CommandItem key={id} value={id} checked={id === maud.name}>
              {id}
            </CommandItem>
          ))}
        </CommandGroup>
      </CommandList>
      <CommandEmpty>Nobody by that name.</CommandEmpty>
    </Command>
  ),

  'Server menu and user bar': () => (
    <div className="w-60.5 rounded-lg bg-sidebar">
      <MenuOfName name="Harbour Lane Workshop">
        <ServerMenu owner admin onInvite={nothing} onCreateChannel={nothing} onSettings={nothing} />
      </MenuOfName>
      <UserBar
        me={maud}
        status="At the band saw"
        menu={<StatusMenuContent status="online" onStatus={nothing} onEditProfile={nothing} />}
      />
    </div>
  ),

  'Member list': () => (
    <div className="flex h-72 w-62 flex-col rounded-lg bg-sidebar">
      <MemberList
        members={[{ ...maud, note: 'At the band saw' }, yusuf, priya, pip]}
        onSelect={nothing}
      />
    </div>
  ),

  // The flex column has a set height, so the list gets a bounded space instead of growing with the
  // number of friends.
  Friends: () => (
    <div className="flex h-80 flex-col">
      <Friends friends={people} onMessage={nothing} />
    </div>
  ),

  'Server welcome': () => (
    <ServerWelcome onInvite={nothing} onTryBot={nothing} done={['invite']} bots={[pip]} />
  ),

  'Pins and threads': () => (
    <div className="grid grid-cols-1 gap-4">
      <PinsPanel
        pins={[]}
        canPin
        failed={false}
        retrying={false}
        offline={false}
        onRetry={nothing}
        onJump={nothing}
        onUnpin={nothing}
      />
      <ThreadsPanel
        threads={[
          {
            id: 't1',
            name: 'Damp in the tool store',
            mark: null,
            count: 3,
            at: Date.UTC(2024, 4, 3),
            archived: false,
            unread: true,
          },
        ]}
        onOpen={nothing}
      />
    </div>
  ),

  Inbox: Mentions,

  'Search field and item': () => (
    <div className="grid grid-cols-1 gap-2.5">
      <Search />
      <Item className="inset-ring inset-ring-border">
        <Hammer />
        <ItemContent>
          <ItemTitle>Band saw</ItemTitle>
        </ItemContent>
        <ItemActions>
          <Button variant="outline" size="sm">
            Borrow
          </Button>
        </ItemActions>
      </Item>
    </div>
  ),
};
