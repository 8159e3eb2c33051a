import { writtenLines } from '#storybook/src/lib/chat-dialect/discord-source.ts';
import { MAX_ELEMENTS, MAX_EMPTY_CELLS } from '#storybook/src/lib/markdown/parse.ts';
import { element, type MarkdownNode } from '#storybook/src/lib/markdown/tree.ts';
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

/** A link or a note that other blocks may refer to. */
const DEFINITION = /^[ \t>*+\-\d.)]*\[[^[\]\n]+\]:/m;

/** A line that ends the paragraph around it, unless a piece of code turns out to run across both. */
const OWN_BLOCK = /^(?:-# | {0,3}>)/m;
const BLANK = /^[\s>]*$/;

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
    const places = placesIn(rest);
    const next = lastSettled(growing, places);
    if (next.start) {
      const blocks = shown.slice(0, next.index - growing.length);
      finish(growing.slice(0, next.index), next.start, { blocks });
      return shown;
    }
    const parts = partsOf(first, rest);
    const part = lastSettled(parts, places);
    if (part.start > frame.length) {
      const done = parts.slice(0, part.index);
      const above = rest.slice(places.startOf(first), part.start);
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

/** The last node that nothing below can join to the one above it any more, and where its text begins. */
function lastSettled(nodes: readonly MarkdownNode[], places: Places) {
  const index = nodes.findLastIndex((node, at) => at > 0 && places.isSettled(node));
  return { index, start: index > 0 ? places.startOf(nodes[index]) : 0 };
}

type Places = ReturnType<typeof placesIn>;

function placesIn(text: string) {
  const written = writtenLines(text);
  const starts = [0, ...Array.from(text.matchAll(/\n/g), ({ index }) => index + 1)];
  const hasOwnBlocks = OWN_BLOCK.test(text);
  const lineOf = (node?: MarkdownNode) => written((typeof node === 'object' && node.line) || 0);

  return {
    startOf: (node?: MarkdownNode) => starts[lineOf(node)] ?? 0,

    /** Whether a node surely begins where it seems to, whatever comes. */
    isSettled(node: MarkdownNode) {
      const line = lineOf(node);
      const start = starts[line] ?? 0;
      const mayJoin = hasOwnBlocks && !BLANK.test(text.slice(starts[line - 1], start));
      if (mayJoin && text.includes('`')) return false;
      const more = starts.length - 1 - line;
      const tag = typeof node === 'object' && node.tag;
      // The line below a table's head may become any other, and a fence a piece of code in a text.
      if (tag === 'table' || tag === 'pre') return more > 1;
      // Stars may still become a bold word, and a number an item, but not once there is a letter.
      return more > 0 || (!mayJoin && /\p{L}/u.test(text.slice(start)));
    },
  };
}
