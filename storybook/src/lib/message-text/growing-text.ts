import { writtenLine } from '#storybook/src/lib/chat-dialect/discord-source.ts';
import { type MarkdownNode, wordsOf } from '#storybook/src/lib/markdown/tree.ts';
import {
  type MessageTextOptions,
  messageTree,
} from '#storybook/src/lib/message-text/message-tree.ts';

/** A link or a note that other blocks may refer to. */
const DEFINITION = /^ {0,3}\[[^[\]\n]+\]:/m;

type Finished = { text: string; blocks: readonly MarkdownNode[] };

const NOTHING: Finished = { text: '', blocks: [] };

/**
 * Reads a text again and again while somebody writes it, block by block.
 *
 * Whatever stands before the last block is finished: it is read once, and stays the same object.
 * Gives nothing for a text that can only be shown as it stands.
 */
export function createGrowingText(options: MessageTextOptions) {
  let finished = NOTHING;

  return (text: string): readonly MarkdownNode[] | undefined => {
    if (!text.startsWith(finished.text)) finished = NOTHING;
    if (DEFINITION.test(text)) return messageTree(text, { ...options, unfinished: true })?.children;

    const rest = text.slice(finished.text.length);
    const growing = messageTree(rest, { ...options, unfinished: true });
    if (!growing) return;
    const last = growing.children.at(-1);
    const start = typeof last === 'object' ? startOf(rest, last.line) : 0;
    if (!last || !start || mayContinue(growing.children.at(-2), last)) {
      return [...finished.blocks, ...growing.children];
    }

    const done = rest.slice(0, start);
    finished = {
      text: finished.text + done,
      blocks: [...finished.blocks, ...(messageTree(done, options)?.children ?? [])],
    };
    return [...finished.blocks, last];
  };
}

/** A number that stands alone below a numbered list may become its next item. */
const mayContinue = (above: MarkdownNode | undefined, last: MarkdownNode) =>
  typeof above === 'object' && above.tag === 'ol' && /^\d+$/.test(wordsOf(last));

/** Where the block begins that was found at a line of the text's source. */
function startOf(text: string, line = 0): number {
  const before = text.split('\n', writtenLine(text, line)).join('\n');
  return before ? before.length + 1 : 0;
}
