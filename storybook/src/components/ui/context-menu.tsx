/** A menu that opens at the pointer, from an area. */

export {
  MenuCheckboxItem as ContextMenuCheckboxItem,
  MenuContent as ContextMenuContent,
  MenuContent as ContextMenuSubContent,
  MenuItem as ContextMenuItem,
  MenuLabel as ContextMenuLabel,
  MenuRadioGroup as ContextMenuRadioGroup,
  MenuRadioItem as ContextMenuRadioItem,
  MenuSeparator as ContextMenuSeparator,
  MenuSubTrigger as ContextMenuSubTrigger,
} from '#storybook/src/components/ui/menu-parts.tsx';
export {
  Menu as ContextMenu,
  MenuContextTrigger as ContextMenuTrigger,
  MenuSub as ContextMenuSub,
} from '#weftkit/bindings/menu.tsx';
