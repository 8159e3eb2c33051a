/** The commands that a command palette lists, as data. */

export type CommandData = readonly CommandEntry[];

/** A text is a command with that text as value and label. */
export type CommandEntry = string | Command | CommandGroup | CommandSeparator;

export type Command = {
  readonly type?: undefined;
  readonly value: string;
  readonly label: string;
  readonly shortcut?: string;
  readonly disabled?: boolean;
  /** A page of its own, which the command leads to. */
  readonly items?: CommandData;
  readonly [field: string]: unknown;
};

export type CommandGroup = {
  readonly type: 'group';
  readonly items: CommandData;
  readonly [field: string]: unknown;
};

export type CommandSeparator = { readonly type: 'separator' };

/** Every shortcut that works now, with the command it runs, also from pages that aren't open. */
export function commandShortcuts(items: CommandData = []): { value: string; shortcut: string }[] {
  return allCommands(items).flatMap(({ value, shortcut, disabled }) =>
    shortcut && !disabled ? [{ value, shortcut }] : [],
  );
}

export function findCommand(items: CommandData, value: string): Command | undefined {
  return allCommands(items).find((command) => command.value === value);
}

/** What the page lists that these commands led to, one after the other. */
export function pageItems(items: CommandData, pages: readonly string[]): CommandData | undefined {
  let level: CommandData | undefined = items;
  for (const page of pages) {
    level = commandsOf(level ?? []).findLast((command) => command.value === page)?.items;
  }
  return level;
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
