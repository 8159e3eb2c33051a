/** The commands that a command palette lists, as data. */
import type { ListData, ListItem } from '#weftkit/core/foundation/lists/engine/list-data.ts';

export type CommandData = readonly CommandEntry[];

/** A text is a command with that text as value and label. */
type CommandEntry = string | Command | CommandGroup | CommandSeparator;

export type Command = {
  readonly type?: undefined;
  readonly value: string;
  readonly label: string;
  readonly shortcut?: string;
  readonly disabled?: boolean;
  /** What a person is asked before an agent runs it. */
  readonly confirm?: string | undefined;
  /** A page of its own, which the command leads to. */
  readonly items?: CommandData;
  readonly [field: string]: unknown;
};

export type CommandGroup = {
  readonly type: 'group';
  readonly items: CommandData;
  readonly [field: string]: unknown;
};

type CommandSeparator = { readonly type: 'separator' };

const NOTHING: CommandData = [];

/** Every shortcut that works now, with the command it runs, also from pages that aren't open. */
export function commandShortcuts(items: CommandData = []): { value: string; shortcut: string }[] {
  return allCommands(items).flatMap(({ value, shortcut, disabled }) =>
    shortcut && !disabled ? [{ value, shortcut }] : [],
  );
}

/** Each row of thousands asks for its own command. */
const byValue = new WeakMap<CommandData, ReadonlyMap<string, Command>>();

/** The first command with this value, also of pages that aren't open. */
export function findCommand(items: CommandData = NOTHING, value: string): Command | undefined {
  let known = byValue.get(items);
  if (!known) {
    const commands = allCommands(items).toReversed();
    known = new Map(commands.map((command) => [command.value, command]));
    byValue.set(items, known);
  }
  return known.get(value);
}

/** What the page lists that these commands led to, one after the other. */
export function pageItems(items: CommandData, pages: readonly string[]): CommandData | undefined {
  let level: CommandData | undefined = items;
  for (const page of pages) {
    level = commandsOf(level ?? []).findLast((command) => command.value === page)?.items;
  }
  return level;
}

/** The commands that lead to the page of this one, and the command itself. */
export function pagesTo(items: CommandData, value: string): string[] | undefined {
  for (const command of commandsOf(items)) {
    if (command.value === value) return [value];
    const path = command.items && pagesTo(command.items, value);
    if (path) return [command.value, ...path];
  }
  return undefined;
}

/** What a page lists, as every list takes it. */
export const toListData = (items: CommandData): ListData =>
  items.map((entry) => {
    if (typeof entry === 'string' || entry.type === 'separator') return entry;
    if (entry.type !== 'group') return toListItem(entry);
    const { label } = entry;
    return {
      type: 'group',
      items: entry.items.flatMap(commandOf).map(toListItem),
      ...(typeof label === 'string' && { label }),
    };
  });

function toListItem({ value, label, disabled, keywords, confirm }: Command): ListItem {
  const texts = Array.isArray(keywords) ? keywords.map(String) : undefined;
  return { value, label, disabled, confirm, ...(texts && { keywords: texts }) };
}

/** The commands of one page, those in its groups included. */
function commandsOf(items: CommandData): Command[] {
  return items.flatMap((entry) =>
    isGroup(entry) ? entry.items.flatMap(commandOf) : commandOf(entry),
  );
}

function allCommands(items: CommandData): Command[] {
  return commandsOf(items).flatMap((command) => [command, ...allCommands(command.items ?? [])]);
}

const isGroup = (entry: CommandEntry): entry is CommandGroup =>
  typeof entry === 'object' && entry.type === 'group';

function commandOf(entry: CommandEntry): Command[] {
  if (typeof entry === 'string') return [{ value: entry, label: entry }];
  return entry.type === undefined ? [entry] : [];
}
