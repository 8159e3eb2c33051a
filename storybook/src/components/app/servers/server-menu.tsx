import { ChevronDown } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuShortcut,
  DropdownMenuTrigger,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import { UnreadDot } from '#storybook/src/components/ui/unread-dot.tsx';
import { createPopupController } from '#weftkit/core/foundation/popups/popup/popup-controller.ts';

type MenuOfNameProps = {
  /** Tells places apart that have the same name. */
  id?: string | undefined;
  name: string;
  defaultOpen?: boolean;
  /** What in the menu waits for the person. */
  news?: string | undefined;
  wide?: boolean;
  /** They may change while the menu is open, as they do once a server has loaded. */
  children: ReactNode;
};

/** What is open, by name, with a menu of these items behind it. */
export function MenuOfName({ id, name, defaultOpen, news, wide, children }: MenuOfNameProps) {
  const [controller] = useState(createPopupController);
  // Whoever is led elsewhere meanwhile mustn't leave another server than they meant to.
  // biome-ignore lint/correctness/useExhaustiveDependencies: for each place anew
  useEffect(() => () => void controller.close(), [controller, id]);
  return (
    <DropdownMenu controller={controller} defaultOpen={defaultOpen}>
      <DropdownMenuTrigger className="flex h-8 min-w-0 max-w-full items-center gap-0.75 rounded-md px-1 transition-colors hover:bg-accent active:bg-accent-strong aria-expanded:bg-accent-strong">
        <span dir="auto" className="truncate font-semibold tracking-tight">
          {name}
        </span>
        <ChevronDown className="size-3.5 opacity-65" />
        {news && <UnreadDot label={news} className="mx-0.5" />}
      </DropdownMenuTrigger>
      <DropdownMenuContent align="start" className={wide ? 'w-64' : 'w-60'}>
        {children}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

type ServerMenuProps = {
  owner: boolean;
  admin: boolean;
  notifyItems?: ReactNode;
  /** As people read it. */
  settingsShortcut?: string;
  /** What is left out leads nowhere yet, or isn't for this person. */
  onInvite?: (() => void) | undefined;
  onCreateChannel?: (() => void) | undefined;
  onCreateCategory?: (() => void) | undefined;
  onSettings?: (() => void) | undefined;
  onPeople?: (() => void) | undefined;
  /** How many reports wait for the person, if there are any. */
  reports?: string | undefined;
  onReports?: (() => void) | undefined;
  onLeave?: (() => void) | undefined;
};

/** What stands behind the name of a server. */
export function ServerMenu({
  owner,
  admin,
  notifyItems,
  settingsShortcut,
  onInvite,
  onCreateChannel,
  onCreateCategory,
  onSettings,
  onPeople,
  reports,
  onReports,
  onLeave,
}: ServerMenuProps) {
  const manages = owner || admin;
  return (
    <>
      <Entry onSelect={onInvite} data-agent-confirm="Makes a link that lets people in">
        Invite people
      </Entry>
      <Entry onSelect={onCreateChannel}>Create channel</Entry>
      <Entry onSelect={onCreateCategory}>Create category</Entry>
      {notifyItems && <DropdownMenuSeparator />}
      {notifyItems}
      <DropdownMenuSeparator />
      {manages ? (
        <Entry onSelect={onSettings}>
          Server settings
          {settingsShortcut && <DropdownMenuShortcut>{settingsShortcut}</DropdownMenuShortcut>}
        </Entry>
      ) : (
        <Entry onSelect={onPeople}>People and bots</Entry>
      )}
      {reports && <Entry onSelect={onReports}>{reports}</Entry>}
      {!owner && (
        <Entry variant="destructive" onSelect={onLeave}>
          Leave server
        </Entry>
      )}
    </>
  );
}

type EntryProps = {
  onSelect: (() => void) | undefined;
  variant?: 'destructive';
  children: ReactNode;
};

const Entry = ({ onSelect, ...props }: EntryProps) =>
  onSelect && <DropdownMenuItem {...props} onSelect={() => onSelect()} />;
