/*
 * Holds one small but complete example of each kind of popup, under the name that tests can show
 * for it. An entry is a function, so nothing is built until a test calls it, and each call gives a
 * new tree. The controller that the caller passes in goes to the outermost component of the
 * example, which lets one test handle them all alike without knowing their triggers or parts.
 * Fields without a visible label carry an `aria-label`, so that they can be found by name.
 */
import type { ReactNode } from 'react';
import {
  AlertDialog,
  AlertDialogClose,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogTitle,
  AlertDialogTrigger,
} from '#weftkit/bindings/alert-dialog.tsx';
import {
  Combobox,
  ComboboxContent,
  ComboboxEmpty,
  ComboboxInput,
  ComboboxList,
  ComboboxTrigger,
} from '#weftkit/bindings/combobox.tsx';
import {
  Dialog,
  DialogBackdrop,
  DialogClose,
  DialogContent,
  DialogTrigger,
} from '#weftkit/bindings/dialog.tsx';
import { HoverCard, HoverCardContent, HoverCardTrigger } from '#weftkit/bindings/hover-card.tsx';
import {
  Menu,
  MenuContent,
  MenuGroupLabel,
  MenuItem,
  MenuSeparator,
  MenuSub,
  MenuSubContent,
  MenuSubTrigger,
  MenuTrigger,
} from '#weftkit/bindings/menu.tsx';
import {
  MenuCheckboxItem,
  MenuRadioGroup,
  MenuRadioItem,
} from '#weftkit/bindings/menu-checkable.tsx';
import {
  Popover,
  PopoverContent,
  PopoverTitle,
  PopoverTrigger,
} from '#weftkit/bindings/popover.tsx';
import {
  Select,
  SelectContent,
  SelectEmpty,
  SelectInput,
  SelectItem,
  SelectItemIndicator,
  SelectItemText,
  SelectList,
  SelectTrigger,
} from '#weftkit/bindings/select.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from '#weftkit/bindings/tooltip.tsx';

/** Every popup of the kit as people would write it: a new one joins the tests of them all by its entry here. */
export const everyPopup: Record<string, (controller: object) => ReactNode> = {
  // The only example that writes a backdrop. Its content holds a field and a button, so there is
  // more than one place for the focus to be.
  dialog: (controller) => (
    <Dialog controller={controller}>
      <DialogTrigger>Rename</DialogTrigger>
      <DialogBackdrop />
      <DialogContent>
        <input aria-label="Name" />
        <DialogClose>Done</DialogClose>
      </DialogContent>
    </Dialog>
  ),
  'alert dialog': (controller) => (
    <AlertDialog controller={controller}>
      <AlertDialogTrigger>Delete</AlertDialogTrigger>
      <AlertDialogContent>
        <AlertDialogTitle>Delete it?</AlertDialogTitle>
        <AlertDialogDescription>It can't be brought back.</AlertDialogDescription>
        <AlertDialogClose>Keep</AlertDialogClose>
      </AlertDialogContent>
    </AlertDialog>
  ),
  // Mixes the kinds of items: a plain one with a shortcut, a checkbox, a radio and a submenu. The
  // radio group's default is the value of its one item. The submenu is open by default, so a popup
  // within a popup is covered too, but only the outer menu gets the controller.
  menu: (controller) => (
    <Menu controller={controller}>
      <MenuTrigger>More</MenuTrigger>
      <MenuContent>
        <MenuItem shortcut="mod+c">Copy</MenuItem>
        <MenuCheckboxItem value="pin">Pin</MenuCheckboxItem>
        <MenuSeparator />
        <MenuRadioGroup defaultValue="all">
          <MenuGroupLabel>Notify</MenuGroupLabel>
          <MenuRadioItem value="all">Always</MenuRadioItem>
        </MenuRadioGroup>
        <MenuSub defaultOpen>
          <MenuSubTrigger>Share</MenuSubTrigger>
          <MenuSubContent>
            <MenuItem>Mail</MenuItem>
          </MenuSubContent>
        </MenuSub>
      </MenuContent>
    </Menu>
  ),
  // Has a title and a field but no button that closes it, unlike the two dialogs.
  popover: (controller) => (
    <Popover controller={controller}>
      <PopoverTrigger>Filter</PopoverTrigger>
      <PopoverContent>
        <PopoverTitle>Messages</PopoverTitle>
        <input aria-label="From" />
      </PopoverContent>
    </Popover>
  ),
  // The default "b" picks the second item, which keeps its text "Age" in a part apart from the
  // check mark; the first item is written as bare text. The trigger has no children here, so its
  // name comes from the `aria-label`.
  select: (controller) => (
    <Select controller={controller} defaultValue="b">
      <SelectTrigger aria-label="Sort by" />
      <SelectContent alignItemWithTrigger>
        <SelectInput aria-label="Search" />
        <SelectList>
          <SelectItem value="a">Name</SelectItem>
          <SelectItem value="b">
            <SelectItemText>Age</SelectItemText>
            <SelectItemIndicator>✓</SelectItemIndicator>
          </SelectItem>
        </SelectList>
        <SelectEmpty>Nothing</SelectEmpty>
      </SelectContent>
    </Select>
  ),
  // Gets its items as data, in a group, and writes no content of its own; the next example has
  // plain items and spells out its popup.
  combobox: (controller) => (
    <Combobox
      controller={controller}
      items={[{ type: 'group', label: 'A', items: ['Ada', 'Ali'] }]}
    >
      <ComboboxInput aria-label="Person" />
    </Combobox>
  ),
  'combobox with its field in the popup': (controller) => (
    <Combobox controller={controller} items={['Ada', 'Ali']}>
      <ComboboxTrigger>Person</ComboboxTrigger>
      <ComboboxContent>
        <ComboboxInput aria-label="Search people" />
        <ComboboxList />
        <ComboboxEmpty>Nobody</ComboboxEmpty>
      </ComboboxContent>
    </Combobox>
  ),
  'hover card': (controller) => (
    <HoverCard controller={controller}>
      <HoverCardTrigger href="#ada">Ada</HoverCardTrigger>
      <HoverCardContent>
        In 3 channels <a href="#write">Write</a>
      </HoverCardContent>
    </HoverCard>
  ),
  // Holds nothing but text, where the hover card above has a link inside.
  tooltip: (controller) => (
    <Tooltip controller={controller}>
      <TooltipTrigger>Save</TooltipTrigger>
      <TooltipContent>Keeps a draft</TooltipContent>
    </Tooltip>
  ),
};
