/** A menu that opens from a button. */

export {
  MenuCheckboxItem as DropdownMenuCheckboxItem,
  MenuContent as DropdownMenuContent,
  MenuContent as DropdownMenuSubContent,
  MenuGroup as DropdownMenuGroup,
  MenuItem as DropdownMenuItem,
  MenuLabel as DropdownMenuLabel,
  MenuRadioGroup as DropdownMenuRadioGroup,
  MenuRadioItem as DropdownMenuRadioItem,
  MenuSeparator as DropdownMenuSeparator,
  MenuShortcut as DropdownMenuShortcut,
  MenuSubTrigger as DropdownMenuSubTrigger,
} from '#storybook/src/components/ui/menu-parts.tsx';
export {
  Menu as DropdownMenu,
  MenuSub as DropdownMenuSub,
  MenuTrigger as DropdownMenuTrigger,
} from '#weftkit/bindings/menu.tsx';
