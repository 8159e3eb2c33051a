/*
 * Shows the popup components, each opened from its own trigger: dialogs, menus, a popover and a
 * tooltip. No example passes an open state or a change handler, so opening, closing and choosing
 * are left to the components themselves. The actions inside have no handlers either: posting,
 * deleting or muting changes nothing outside the popup. Apart from the context menu, which has a
 * plain area to press, the triggers share one button element.
 */
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
  AlertDialogTrigger,
} from '#storybook/src/components/ui/alert-dialog.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuTrigger,
} from '#storybook/src/components/ui/context-menu.tsx';
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  DialogTrigger,
} from '#storybook/src/components/ui/dialog.tsx';
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuShortcut,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import {
  Popover,
  PopoverContent,
  PopoverDescription,
  PopoverHeader,
  PopoverTitle,
  PopoverTrigger,
} from '#storybook/src/components/ui/popover.tsx';
import {
  Tooltip,
  TooltipContent,
  TooltipShortcut,
  TooltipTrigger,
} from '#storybook/src/components/ui/tooltip.tsx';
import type { Examples } from '#storybook/widgets/example.ts';

/**
 * One element can serve several triggers because a React element is only an immutable description
 * of what to draw. It has no label of its own; the text comes from the children of the trigger
 * that gets it through render. A change of variant here shows in each example that uses it.
 */
const trigger = <Button variant="outline" />;

/**
 * The keys are the names of the examples and the values are functions that return the markup.
 * Starting choices in the dropdown menu are given as defaults: defaultValue="all" picks the first
 * radio item, and defaultChecked ticks Members but not Pins. A default counts only when the
 * component mounts, so a later change of it would not move a choice already made. The value of a
 * radio item must be unique in its group, since it tells which one is chosen.
 */
export const examples: Examples = {
  // Cancel and Post are both DialogClose, so either one closes the dialog and the typed title goes
  // nowhere. The input has a defaultValue and no handler, which lets people type without any state
  // here; with value instead, React would hold the text fixed.
  Dialog: () => (
    <Dialog>
      <DialogTrigger render={trigger}>New post</DialogTrigger>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>New post</DialogTitle>
          <DialogDescription>
            In #found-and-free. Everyone can reply in the post's own thread.
          </DialogDescription>
        </DialogHeader>
        <Input aria-label="Title" defaultValue="Oak offcuts" />
        <DialogFooter>
          <DialogClose render={<Button variant="ghost" />}>Cancel</DialogClose>
          <DialogClose render={<Button />}>Post</DialogClose>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  ),

  'Alert dialog': () => (
    <AlertDialog>
      <AlertDialogTrigger render={trigger}>Delete channel</AlertDialogTrigger>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>Delete street-noise?</AlertDialogTitle>
          <AlertDialogDescription>
            Its messages and files go with it. This can't be undone.
          </AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel>Cancel</AlertDialogCancel>
          <AlertDialogAction variant="destructive">Delete channel</AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  ),

  'Dropdown menu': () => (
    <DropdownMenu>
      <DropdownMenuTrigger render={trigger}>Channel</DropdownMenuTrigger>
      <DropdownMenuContent>
        <DropdownMenuItem>
          Mark as read <DropdownMenuShortcut>Esc</DropdownMenuShortcut>
        </DropdownMenuItem>
        <DropdownMenuSub>
          <DropdownMenuSubTrigger>Notifications</DropdownMenuSubTrigger>
          <DropdownMenuSubContent>
            <DropdownMenuRadioGroup defaultValue="all">
              <DropdownMenuLabel>Tell me about</DropdownMenuLabel>
              <DropdownMenuRadioItem value="all">All messages</DropdownMenuRadioItem>
              <DropdownMenuRadioItem value="mentions">Only @mentions</DropdownMenuRadioItem>
              <DropdownMenuRadioItem value="nothing">Nothing</DropdownMenuRadioItem>
            </DropdownMenuRadioGroup>
            <DropdownMenuSeparator />
            <DropdownMenuItem inset>Mute for 1 hour</DropdownMenuItem>
          </DropdownMenuSubContent>
        </DropdownMenuSub>
        <DropdownMenuSeparator />
        <DropdownMenuLabel>Show</DropdownMenuLabel>
        <DropdownMenuCheckboxItem defaultChecked>Members</DropdownMenuCheckboxItem>
        <DropdownMenuCheckboxItem>Pins</DropdownMenuCheckboxItem>
        <DropdownMenuSeparator />
        <DropdownMenuItem disabled>Move up</DropdownMenuItem>
        <DropdownMenuItem variant="destructive">Delete channel</DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  ),

  'Context menu': () => (
    <ContextMenu>
      <ContextMenuTrigger className="rounded-lg p-4 text-muted-foreground inset-ring inset-ring-border">
        Press the other button here
      </ContextMenuTrigger>
      <ContextMenuContent>
        <ContextMenuItem>Reply</ContextMenuItem>
        <ContextMenuItem variant="destructive">Delete message</ContextMenuItem>
      </ContextMenuContent>
    </ContextMenu>
  ),

  // The ping is fixed text, not a measurement. With tabular-nums the digits take equal width, so a
  // changing number would not shift the row.
  Popover: () => (
    <Popover>
      <PopoverTrigger render={trigger}>Connection</PopoverTrigger>
      <PopoverContent>
        <PopoverHeader>
          <PopoverTitle>Connection</PopoverTitle>
          <PopoverDescription>
            How long your audio takes to reach voice and come back.
          </PopoverDescription>
        </PopoverHeader>
        <div className="flex justify-between tabular-nums">
          <span className="text-muted-foreground">Ping</span>24 ms
        </div>
      </PopoverContent>
    </Popover>
  ),

  // The shortcut is passed as a key description, mod+k, and TooltipShortcut turns it into what is
  // shown. It binds no key in this example.
  Tooltip: () => (
    <Tooltip>
      <TooltipTrigger render={trigger}>Quick switcher</TooltipTrigger>
      <TooltipContent>
        Go anywhere <TooltipShortcut keys="mod+k" />
      </TooltipContent>
    </Tooltip>
  ),
};
