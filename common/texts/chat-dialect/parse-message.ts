import { dialectPlugin } from '#common/texts/chat-dialect/dialect-plugin.ts';
import { discordSource } from '#common/texts/chat-dialect/discord-source.ts';
import { parseMarkdown } from '#common/texts/markdown/parse.ts';
import type { MarkdownElement } from '#common/texts/markdown/tree.ts';

/** A line with more than 32 marks of quotes and lists in a row. */
export const TOO_DEEP = /^(?:[ \t]*(?:>|(?:[-*+]|\d{1,9}[.)])(?=[ \t]))){33}/m;

/**
 * A message's text as a tree; nothing for a text that can only be shown as it stands.
 *
 * `unfinished` is for a text that somebody is still writing: its last marks count as closed.
 */
export function parseMessage(text: string, unfinished?: boolean): MarkdownElement | undefined {
  if (TOO_DEEP.test(text)) return;
  try {
    const tree = parseMarkdown(discordSource(text), unfinished);
    dialectPlugin(unfinished)(tree);
    return tree;
  } catch {
    // Its marks pile up, or the parser stumbled: the words still show, as plain text.
    return;
  }
}
