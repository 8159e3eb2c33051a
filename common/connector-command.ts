import { plainNames } from '#common/texts/references.ts';

/** "/global:tool-list find_tool drill": what a bot is to do with a connector, in one's own words. */
const COMMAND = /^\s*(\/[a-z0-9-]+:[a-z0-9-]+)(?!\S)/;

export const isConnectorCommand = (text: string): boolean => COMMAND.test(text);

/** Whoever is called may come first, by a name of up to three words. */
const CALL = /^\s*(?:\[@[^\]]*\]\([^)]*\)|@[^\s/]+(?:[^\S\n][^\s/]+){0,2})\s+(?=\/)/;

/** Its command, the tool that the next word names, and what follows. */
export function readConnectorCommand(text: string) {
  const asked = text.replace(CALL, '');
  const command = COMMAND.exec(asked)?.[1];
  if (command === undefined) return undefined;
  // Elsewhere, nobody knows where our links lead.
  const words = plainNames(asked).trim().slice(command.length).trim();
  const [tool = ''] = words.split(/\s/, 1);
  return { command, tool, rest: words.slice(tool.length).trim() };
}
