import { MAX_ELEMENTS, MAX_EMPTY_CELLS } from '#common/texts/markdown/parse.ts';
import { element, type MarkdownNode } from '#common/texts/markdown/tree.ts';
import {
  type BegunBlock,
  beginBlock,
  joinBlock,
  partsOf,
} from '#storybook/src/lib/message-text/growing-block.ts';
import { highlightCode } from '#storybook/src/lib/message-text/highlight-code.ts';
import {
  type MessageTextOptions,
  messageTree,
} from '#storybook/src/lib/message-text/message-tree.ts';
import { settledPlaces } from '#storybook/src/lib/message-text/settled-places.ts';

/** A link or a note that other blocks may refer to. */
const DEFINITION = /^[ \t>*+\-\d.)]*\[[^[\]\n]+\]:/m;

type Finished = {
  text: string;
  blocks: readonly MarkdownNode[];
  /** The block after these, as far as it stands in the text. */
  begun?: BegunBlock;
  /** How much of what a message may hold is in them. */
  size: number;
};

const NOTHING: Finished = { text: '', blocks: [], size: 0 };

/**
 * Reads a text again and again while somebody writes it, part by part.
 *
 * What is finished is read once, and stays the same object. Gives nothing for a text that can only be
 * shown as it stands.
 */
export function createGrowingText(options: MessageTextOptions) {
  let finished = NOTHING;
  const read = (text: string) => messageTree(text, { ...options, unfinished: true })?.children;

  return (text: string): readonly MarkdownNode[] | undefined => {
    // Many times as fast as `startsWith`, for so long a beginning.
    if (text.slice(0, finished.text.length) !== finished.text) finished = NOTHING;
    const { blocks, begun, size } = finished;
    const frame = begun?.frame ?? '';
    const rest = frame + text.slice(finished.text.length);
    if (DEFINITION.test(rest)) return read(text);

    const growing = read(rest);
    if (!growing) return;
    if (size + sizeOf(growing) > MAX_ELEMENTS) return read(text);
    const [first, ...others] = growing;
    if (typeof first !== 'object') return blocks;
    const shown = [...blocks, begun ? joinBlock(begun, first) : first, ...others];

    const finish = (
      nodes: MarkdownNode[],
      end: number,
      next: Pick<Finished, 'blocks' | 'begun'>,
    ) => {
      highlightCode()(element('', {}, nodes));
      finished = { text: text.slice(0, end - rest.length), size: size + sizeOf(nodes), ...next };
    };
    const { startOf, lastSettled } = settledPlaces(rest);
    const next = lastSettled(growing);
    if (next.start) {
      const blocks = shown.slice(0, next.index - growing.length);
      finish(growing.slice(0, next.index), next.start, { blocks });
      return shown;
    }
    const parts = partsOf(first, rest);
    const part = lastSettled(parts);
    if (part.start > frame.length) {
      const done = parts.slice(0, part.index);
      const above = rest.slice(startOf(first), part.start);
      finish(done, part.start, { blocks, begun: beginBlock(first, above, done, begun) });
    }
    return shown;
  };
}

/** Counts elements. An empty cell weighs more, since the parser fills up only so many for short rows. */
function sizeOf(nodes: readonly MarkdownNode[]): number {
  let size = 0;
  for (const node of nodes) {
    if (typeof node === 'string') continue;
    const isEmptyCell = node.tag === 'td' && !node.children.length;
    size += isEmptyCell ? MAX_ELEMENTS / MAX_EMPTY_CELLS : 1 + sizeOf(node.children);
  }
  return size;
}
