/*
 * Binds the command core to React: one component for each slot, with more added where an element
 * alone is not enough. A list without children renders the palette's `items` through the general
 * list renderer, which turns each entry into the same command item that people write by hand. That
 * path looks up shortcuts and list state in the nearest palette, so it has to be rendered inside
 * one.
 */
import { createParts, type PartProps, type RootProps } from '#weftkit/bindings/create-parts.tsx';
import { followedBy } from '#weftkit/bindings/followed-by.tsx';
import { type ItemTextProps, useItemText } from '#weftkit/bindings/item-text.ts';
import { type ItemContent, ListItems } from '#weftkit/bindings/list-items.tsx';
import { whileEmpty } from '#weftkit/bindings/list-popup.tsx';
import { sharesProps, useHandle } from '#weftkit/bindings/scope.tsx';
import { command } from '#weftkit/core/components/command/command.ts';
import type { ListData } from '#weftkit/core/foundation/lists/engine/list-data.ts';

type Slots = typeof command.slots;
type Part<Slot extends keyof Slots, Tag> = PartProps<Slots, Slot, Tag>;

const Parts = createParts(command, {
  root: 'div',
  input: 'input',
  list: 'div',
  item: 'div',
  shortcut: 'span',
  group: 'div',
  'group-label': 'div',
  separator: 'div',
  empty: 'div',
  status: 'div',
});

sharesProps(command, 'item');

export const {
  Root: Command,
  Input: CommandInput,
  Group: CommandGroup,
  GroupLabel: CommandGroupLabel,
  Separator: CommandSeparator,
  Status: CommandStatus,
} = Parts;

export type CommandProps = RootProps<typeof command.options, Slots, 'div'>;
export type CommandItemProps = Part<'item', 'div'>;

/** The nearest command palette. */
export const useCommand = () => useHandle(command);

/** Without children it shows the palette's `items`. */
export const CommandList = ({ children = ItemsShown, ...props }: Part<'list', 'div'>) => (
  <Parts.List {...props}>{children}</Parts.List>
);

export function CommandItem({ children, shortcut, ...props }: CommandItemProps) {
  // Without a shortcut the children are passed on untouched. With one, the item part receives the
  // keys as well, and they are shown after the children.
  if (!shortcut) return <Parts.Item {...props}>{children}</Parts.Item>;
  return (
    <Parts.Item {...props} shortcut={shortcut}>
      {followedBy(children, <CommandShortcut shortcut={shortcut} />)}
    </Parts.Item>
  );
}

/** Shows the keys that run a command. */
export const CommandShortcut = ({
  children = ({ text }) => text,
  ...props
}: Part<'shortcut', 'span'>) => <Parts.Shortcut {...props}>{children}</Parts.Shortcut>;

export const CommandEmpty = ({ children, ...props }: Part<'empty', 'div'>) => (
  <Parts.Empty {...props}>{whileEmpty(children)}</Parts.Empty>
);

/** The text of a command, with what answers the search marked in it. */
export const CommandItemText = (props: ItemTextProps) =>
  useItemText(command, { item: '<CommandItem>', text: '<CommandItemText>' }, props);

type ItemProps = Omit<CommandItemProps, 'value'> & { readonly value: unknown };

/** A command that is given as data knows its shortcut. */
function DataItem({ value, ...props }: ItemProps) {
  // Has to agree with `keyOf={String}` in `CommandItems`: a value of 7 is the command "7" in both
  // places, and the lookup below uses that key.
  const key = String(value);
  // A command without a shortcut gives undefined here, and `CommandItem` then shows no keys.
  const shortcut = useCommand().api.internal.command(key)?.shortcut;
  return <CommandItem {...props} value={key} shortcut={shortcut} />;
}

const parts = {
  Item: DataItem,
  Group: CommandGroup,
  GroupLabel: CommandGroupLabel,
  Separator: CommandSeparator,
};

const showText: ItemContent = ({ label }) => <CommandItemText>{label}</CommandItemText>;

/** Shows commands that are given as data. */
export const CommandItems = ({
  items,
  children = showText,
}: {
  readonly items: ListData;
  readonly children?: ItemContent;
}) => (
  <ListItems items={items} parts={parts} keyOf={String} list={useCommand()}>
    {children}
  </ListItems>
);

/**
 * `CommandList` names this as its default further up. That works because a default is evaluated
 * when the component renders, after the module has loaded.
 */
const ItemsShown = ({ items }: { readonly items: ListData }) => <CommandItems items={items} />;
