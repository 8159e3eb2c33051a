/*
 * Collects the general pieces of the app's screens: empty and failed panels, status lines, action
 * items, a sidebar, a pane header and a message. Most examples are plain markup with fixed props.
 * `Naming` and `Places` are components because they hold state, one for whether a dialog is open
 * and the other for the selected channel.
 */
import { AtSign, Bot, Hammer, Hash, Pin, UserPlus } from 'lucide-react';
import { useState } from 'react';
import { ActionItems } from '#storybook/src/components/app/action-items.tsx';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';
import { FileButton } from '#storybook/src/components/app/file-button.tsx';
import { ConnectionBanner } from '#storybook/src/components/app/frame/connection-banner.tsx';
import { OfflineNote } from '#storybook/src/components/app/frame/offline-note.tsx';
import {
  PaneHeader,
  PaneHeaderTitle,
  PaneHeaderTopic,
} from '#storybook/src/components/app/frame/pane-header.tsx';
import { LoadFailedLine, LoadFailedPanel } from '#storybook/src/components/app/load-failed.tsx';
import { NameDialog } from '#storybook/src/components/app/name-dialog.tsx';
import { MemberAvatar } from '#storybook/src/components/app/people/member-avatar.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  Message,
  MessageAvatar,
  MessageContent,
  MessageHeader,
} from '#storybook/src/components/ui/message.tsx';
import {
  Sidebar,
  SidebarContent,
  SidebarGroup,
  SidebarGroupAction,
  SidebarGroupContent,
  SidebarGroupLabel,
  SidebarMenu,
  SidebarMenuBadge,
  SidebarMenuButton,
  SidebarMenuItem,
  SidebarMenuSkeleton,
} from '#storybook/src/components/ui/sidebar/sidebar.tsx';
import { SidebarProvider } from '#storybook/src/components/ui/sidebar/sidebar-provider.tsx';
import { IMAGE_TYPES } from '#storybook/src/lib/image-types.ts';
import { toast } from '#storybook/src/lib/toast.ts';
import type { Examples } from '#storybook/widgets/example.ts';
import { maud } from '#storybook/widgets/people.ts';

/**
 * Shows a submit that fails after a wait. The dialog is mounted only while `asks` is true, so
 * closing it discards whatever state it holds and the next opening starts afresh.
 */
function Naming() {
  const [asks, setAsks] = useState(false);
  return (
    <>
      <Button variant="outline" onClick={() => setAsks(true)}>
        Create channel
      </Button>
      {asks && (
        <NameDialog
          title="Create channel"
          description="Everyone on the server can see it."
          placeholder="greenhouse-keys"
          action="Create"
          withType
          onSubmit={async () => {
            // Holds the promise open for 1500 ms, one and a half seconds, so the dialog's state
            // during a pending submit can be seen before the failure arrives.
            await new Promise((resolve) => setTimeout(resolve, 1500));
            // Throwing in an async function rejects its promise, so `NameDialog` gets an error and
            // not a return value. As this submit never succeeds, `asks` goes back to false only
            // through `onClose`.
            throw new Error("Couldn't create the channel.");
          }}
          onClose={() => setAsks(false)}
        />
      )}
    </>
  );
}

/**
 * Keeps the selected channel as a name, so at most one row is active and a click moves the mark.
 * The name is also the React key and must stay unique in the list. The rows differ on purpose:
 * 'general' has a badge, 'tool-library' another icon, and the third a name long enough to test the
 * width. `dir="auto"` lets the browser choose the text direction for each name.
 */
function Places() {
  // The starting value has to match a name in the list below exactly, or no row would be active at
  // first.
  const [open, setOpen] = useState('tool-library');
  return (
    <SidebarProvider>
      <Sidebar collapsible="none" className="h-auto rounded-lg py-1">
        <SidebarContent>
          <SidebarGroup>
            <SidebarGroupLabel>Text channels</SidebarGroupLabel>
            <SidebarGroupAction aria-label="Create channel">+</SidebarGroupAction>
            <SidebarGroupContent>
              <SidebarMenu>
                {['general', 'tool-library', 'a-channel-whose-name-has-no-end'].map((name) => (
                  <SidebarMenuItem key={name}>
                    <SidebarMenuButton isActive={open === name} onClick={() => setOpen(name)}>
                      {name === 'tool-library' ? <Hammer /> : <Hash />}
                      <span dir="auto">{name}</span>
                    </SidebarMenuButton>
                    {name === 'general' && <SidebarMenuBadge>2/6</SidebarMenuBadge>}
                  </SidebarMenuItem>
                ))}
                <SidebarMenuItem>
                  <SidebarMenuSkeleton showIcon />
                </SidebarMenuItem>
              </SidebarMenu>
            </SidebarGroupContent>
          </SidebarGroup>
        </SidebarContent>
      </Sidebar>
    </SidebarProvider>
  );
}

/**
 * `Sidebar` is given the component `Places` itself, while the other entries are arrow functions
 * without hooks. An entry therefore has to be run as part of a React render, since a bare call
 * outside one would break the `useState` in `Places`. The failed line appears twice, idle and with
 * `retrying`. The file button reads only the first file it is handed, and `file?.name` keeps an
 * empty list from throwing.
 */
export const examples: Examples = {
  'Empty and failed': () => (
    <div className="grid grid-cols-1 gap-4">
      <EmptyPanel
        icon={<AtSign />}
        title="No mentions yet"
        description="Messages that @mention you, in any server or DM, show up here."
      />
      <LoadFailedPanel what="your mentions" onRetry={() => {}} />
    </div>
  ),

  'Offline, failed and busy lines': () => (
    <div className="grid grid-cols-1 gap-3">
      <ConnectionBanner show />
      <OfflineNote />
      <LoadFailedLine what="channels" onRetry={() => {}} />
      <LoadFailedLine what="channels" retrying onRetry={() => {}} />
    </div>
  ),

  'Action items': () => (
    <ActionItems
      actions={[
        {
          icon: <UserPlus />,
          title: 'Invite your friends',
          body: 'Send a link so they can join this server.',
          // Empty, so the item can be pressed without leaving the example.
          onClick() {},
        },
        {
          icon: <Bot />,
          title: 'Make a bot',
          body: 'Say what it should do. It joins your server and helps here.',
          // Also empty. This second item sets `bot` and `done`, which the first leaves out, so
          // both looks stand side by side.
          onClick() {},
          bot: true,
          done: true,
        },
      ]}
    />
  ),

  'Name dialog and file button': () => (
    <div className="flex flex-wrap gap-2">
      <Naming />
      <FileButton
        variant="outline"
        accept={IMAGE_TYPES}
        onFiles={([file]) => toast(`Took ${file?.name}`)}
      >
        Choose a picture
      </FileButton>
    </div>
  ),

  Sidebar: Places,

  'Pane header and message': () => (
    <div className="overflow-hidden rounded-xl bg-background shadow-sheet">
      <PaneHeader>
        <PaneHeaderTitle>tool-library</PaneHeaderTitle>
        <PaneHeaderTopic>Borrow it, write it down, bring it back sharper.</PaneHeaderTopic>
        <Button variant="ghost" size="icon" aria-label="Pins">
          <Pin />
        </Button>
      </PaneHeader>
      <Message className="py-4">
        <MessageAvatar>
          <MemberAvatar member={maud} />
        </MessageAvatar>
        <MessageContent>
          <MessageHeader>
            <span className="font-semibold">Maud Okafor</span>
            <time className="text-caption text-muted-foreground">09:48</time>
          </MessageHeader>
          <p>The band saw is back, with new tyres on both wheels.</p>
        </MessageContent>
      </Message>
    </div>
  ),
};
