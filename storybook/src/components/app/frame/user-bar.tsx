/*
 * Draws the footer row with the signed-in member's avatar, name and status line, and supplies the
 * contents of a menu for changing that status. The two halves meet in the caller: UserBar places
 * whatever node it gets as `menu` inside its DropdownMenu, and StatusMenuContent is such a node,
 * which needs a DropdownMenu around it. Nothing here holds the status. A choice goes out through
 * onStatus, and what is drawn follows the props.
 */
import { Pencil, Settings } from 'lucide-react';
import type { ReactNode } from 'react';
import type { PersonStatus } from '#backend/records/person.ts';
import { useWindowChrome } from '#storybook/src/components/app/frame/window-chrome.ts';
import {
  MemberAvatar,
  STATUS_COLOR,
  STATUS_LABEL,
} from '#storybook/src/components/app/people/member-avatar.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

type UserBarProps = {
  me: MemberLook;
  /** The line under their name. */
  status: ReactNode;
  /** What a press on them opens. */
  menu?: ReactNode;
  /** Further controls beside them. */
  children?: ReactNode;
};

/** The foot of the navigation: who is signed in. */
export function UserBar({ me, status, menu, children }: UserBarProps) {
  // Undefined where no provider supplies a value, and then the Settings button is left out.
  const chrome = useWindowChrome();
  // Without a menu the trigger is disabled, so the avatar and name stay in view but a press opens
  // nothing. The children stand after the trigger and not inside it, so pressing them doesn't open
  // the menu.
  return (
    <footer
      data-slot="sidebar-footer"
      className="flex h-12 shrink-0 items-center gap-0.5 ps-1 pe-1.5"
    >
      <DropdownMenu>
        <DropdownMenuTrigger
          disabled={!menu}
          className="focus-visible:-outline-offset-2 flex h-11 min-w-0 flex-1 items-center gap-2.25 rounded-lg px-1 text-start transition-colors hover:bg-accent active:bg-accent-strong aria-expanded:bg-accent-strong disabled:pointer-events-none"
        >
          <MemberAvatar member={me} className="size-8" />
          <span className="grid min-w-0 *:leading-4.25">
            <span dir="auto" className="truncate font-medium text-muted-foreground text-note">
              {me.name}
            </span>
            <span dir="auto" className="truncate text-caption text-muted-foreground">
              {status}
            </span>
          </span>
        </DropdownMenuTrigger>
        {menu}
      </DropdownMenu>
      {children}
      {chrome && (
        <Button variant="ghost" size="icon" label="Settings" onClick={chrome.onSettings}>
          <Settings />
        </Button>
      )}
    </footer>
  );
}

/**
 * The order here is the order of the items in the menu. A hint becomes a second, smaller line
 * under the label. A status missing from this list can't be picked, and while it is the current
 * one no item is checked.
 */
const STATUSES: readonly { status: PersonStatus; hint?: string }[] = [
  { status: 'online' },
  { status: 'idle' },
  { status: 'dnd', hint: "You won't get notifications." },
  { status: 'invisible', hint: "You'll show as offline." },
];

type StatusMenuContentProps = {
  status: PersonStatus;
  /** Their status in their own words. */
  custom?: string | undefined;
  /**
   * Gets the value of the picked radio item. Those values come from STATUSES alone, which is what
   * makes the cast to PersonStatus hold.
   */
  onStatus: (status: PersonStatus) => void;
  /**
   * When it is left out, the separator goes together with the item.
   */
  onEditProfile?: (() => void) | undefined;
};

/**
 * The radio group is controlled: `status` decides which item is checked, so a pick shows only once
 * the caller passes the new status back in. An absent or empty `custom` drops the label at the
 * top.
 */
export const StatusMenuContent = ({
  status,
  custom,
  onStatus,
  onEditProfile,
}: StatusMenuContentProps) => (
  <DropdownMenuContent side="top" align="start" className="w-60">
    {custom && (
      <DropdownMenuLabel className="truncate font-normal">
        <span dir="auto">{custom}</span>
      </DropdownMenuLabel>
    )}
    <DropdownMenuRadioGroup
      value={status}
      onValueChange={(next) => onStatus(next as PersonStatus)}
      aria-label="Status"
    >
      {STATUSES.map(({ status: each, hint }) => (
        <DropdownMenuRadioItem key={each} value={each} signed closeOnSelect>
          <StatusDot status={each} />
          <span>
            {STATUS_LABEL[each]}
            {hint && <small className="block text-caption text-muted-foreground">{hint}</small>}
          </span>
        </DropdownMenuRadioItem>
      ))}
    </DropdownMenuRadioGroup>
    {onEditProfile && (
      <>
        <DropdownMenuSeparator />
        <DropdownMenuItem onSelect={onEditProfile}>
          <Pencil />
          Edit profile
        </DropdownMenuItem>
      </>
    )}
  </DropdownMenuContent>
);

/**
 * Invisible is drawn as a hollow ring by a border and skips STATUS_COLOR, while the other statuses
 * take their class from that table. The dot is hidden from screen readers because the label beside
 * it already names the status.
 */
const StatusDot = ({ status }: { status: PersonStatus }) => (
  <span
    aria-hidden="true"
    className={`mx-0.75 size-2.5 shrink-0 rounded-full ${status === 'invisible' ? 'border-2 border-muted-foreground' : STATUS_COLOR[status]}`}
  />
);
