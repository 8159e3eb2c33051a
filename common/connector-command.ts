/** "/global:tool-list find_tool drill": what a bot is to do with a connector, in one's own words. */
const COMMAND = /^\s*(\/[a-z0-9-]+:[a-z0-9-]+)(?!\S)/;

export const isConnectorCommand = (text: string): boolean => COMMAND.test(text);

/** The part of a command that names a connector or an environment. */
export const commandWord = (name: string, otherwise = 'connector'): string =>
  name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-+|-+$/g, '') || otherwise;

/** Its command, the tool that the next word names, and what follows. Whoever is called comes first. */
export function readConnectorCommand(text: string) {
  const [, command, tool = '', rest = ''] =
    /^(?:\s*(?:\[@[^\]]*\]\([^)]*\)|@[^\s/]+))*\s*(\/[a-z0-9-]+:[a-z0-9-]+)(?:\s+(\S+)([\s\S]*))?$/.exec(
      text,
    ) ?? [];
  return command === undefined ? undefined : { command, tool, rest: rest.trim() };
}
