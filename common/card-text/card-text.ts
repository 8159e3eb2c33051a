/**
 * The description of a card: stored as markdown, edited as rich text.
 *
 * What the editor has no looks for stands in it as its source, and a block that nobody touched is
 * written back letter by letter: other people wrote it, perhaps in another style.
 */
import { Fragment, type Node } from '@tiptap/pm/model';
import MarkdownIt, { type Token } from 'markdown-it';
import { MarkdownParser, type ParseSpec } from 'prosemirror-markdown';
import { cardSchema } from '#common/card-text/extensions.ts';
import { referenceRule } from '#common/card-text/reference-rule.ts';
import { taskRule } from '#common/card-text/task-rule.ts';
import { writeBlock } from '#common/card-text/write.ts';
import { parseMessage } from '#common/texts/chat-dialect/parse-message.ts';

type Block = {
  readonly node: Node;
  /** Its markdown, and the blank lines behind it. */
  readonly source: string;
  readonly gap: string;
};

const markdown = new MarkdownIt({ html: false }).use(referenceRule).use(taskRule);

const specs: Record<string, ParseSpec> = {
  paragraph: { block: 'paragraph' },
  blockquote: { block: 'blockquote' },
  heading: { block: 'heading', getAttrs: ({ tag }) => ({ level: Number(tag.slice(1)) }) },
  bullet_list: { block: 'bulletList', getAttrs: (_, tokens, at) => spacingOf(tokens, at) },
  ordered_list: {
    block: 'orderedList',
    getAttrs: (token, tokens, at) => ({
      start: Number(token.attrGet('start') ?? 1),
      ...spacingOf(tokens, at),
    }),
  },
  list_item: { block: 'listItem' },
  task_list: { block: 'taskList', getAttrs: (_, tokens, at) => spacingOf(tokens, at) },
  task_item: { block: 'taskItem', getAttrs: ({ meta }) => ({ checked: meta.checked }) },
  code_block: { block: 'codeBlock', noCloseToken: true },
  fence: {
    block: 'codeBlock',
    getAttrs: ({ info }) => ({ language: info.trim() || null }),
    noCloseToken: true,
  },
  hr: { node: 'horizontalRule' },
  // Every line that somebody begins shows as one.
  softbreak: { node: 'hardBreak' },
  hardbreak: { node: 'hardBreak' },
  reference: { node: 'reference', getAttrs: ({ meta }) => ({ ...meta }) },
  em: { mark: 'italic' },
  strong: { mark: 'bold' },
  s: { mark: 'strike' },
  link: {
    mark: 'link',
    getAttrs: (token) => ({ href: token.attrGet('href'), title: token.attrGet('title') }),
  },
  code_inline: { mark: 'code', noCloseToken: true },
};

/** The parser hides the paragraphs of items that follow each other closely. */
function spacingOf(tokens: Token[], at: number) {
  const first = tokens.slice(at).find(({ type }) => type === 'paragraph_open');
  return { tight: first?.hidden ?? true };
}

const parser = new MarkdownParser(cardSchema, markdown, specs);

/** The text as it shows, to tell whether two texts say the same. */
const shown = (text: string) => JSON.stringify(parseMessage(text)?.children, withoutLines);

const withoutLines = (name: string, value: unknown) =>
  name === 'line' || name === 'bare' ? undefined : value;

/** An address or a note that other blocks may name. */
const DEFINITION = /^ {0,3}\[[^\]]+\]:/m;

/** The block as rich text, if that shows the same; else as its source. */
function readBlock(source: string, hasDefinitions: boolean): Node {
  // What a name in brackets leads to is told elsewhere.
  if (hasDefinitions && source.includes('[')) return sourceBlock(source);
  try {
    const [first, ...others] = parser.parse(source).children;
    if (first && !others.length && shown(writeBlock(first)) === shown(source)) {
      return first;
    }
  } catch {
    // The parser knows marks that the editor doesn't.
  }
  return sourceBlock(source);
}

const sourceBlock = (source: string) => cardSchema.node('source', null, cardSchema.text(source));

const documentOf = (blocks: readonly Node[]) =>
  cardSchema.node(
    'doc',
    null,
    blocks.length ? Fragment.from(blocks) : cardSchema.node('paragraph'),
  );

function readBlocks(text: string): Block[] {
  const lines = text.split('\n');
  const hasDefinitions = DEFINITION.test(text);
  const starts = markdown
    .parse(text, {})
    .filter(({ level, nesting, map }) => level === 0 && nesting >= 0 && map)
    .map(({ map }) => map?.[0] ?? 0);
  // What the parser keeps for itself, such as the addresses of links, belongs to the block before.
  if (starts.length) starts[0] = 0;
  else if (text.trim()) starts.push(0);
  return starts.map((start, index) => {
    const written = lines.slice(start, starts[index + 1]).join('\n');
    const source = written.trimEnd();
    const isLast = index === starts.length - 1;
    return {
      node: readBlock(source, hasDefinitions),
      source,
      gap: written.slice(source.length) + (isLast ? '' : '\n'),
    };
  });
}

export const readCardText = (text: string): Node =>
  documentOf(readBlocks(text).map(({ node }) => node));

/** An editor has a schema of its own, whose nodes are like no others. */
const ownNode = (node: Node) =>
  node.type.schema === cardSchema ? node : cardSchema.nodeFromJSON(node.toJSON());

/** Whether an editor shows just this text. */
export const showsCardText = (doc: Node, text: string) => readCardText(text).eq(ownNode(doc));

/** Plain lists and lists of tasks begin alike. */
const kindOf = ({ type }: Node) => (type.name === 'taskList' ? 'bulletList' : type.name);

/** Writes a description. What is as it was in `before` is written as it was there. */
export function writeCardText(doc: Node, before = ''): string {
  const known = readBlocks(before);
  let next = 0;
  let text = '';
  let gap = '';
  let last: { readonly node: Node; readonly written: string } | undefined;
  ownNode(doc).forEach((node) => {
    const at = known.findIndex((block, index) => index >= next && block.node.eq(node));
    const block = known[at];
    const above = last && kindOf(last.node) === kindOf(node) ? last.written : '';
    const written = block?.source ?? writeBlock(node, above);
    if (!written) return;
    last = { node, written };
    // Only between the same neighbours are the blank lines still the right ones.
    if (text) text += block && at === next && gap ? gap : '\n\n';
    text += written;
    gap = block?.gap ?? '';
    if (block) next = at + 1;
    else gap = '';
  });
  return text && next === known.length ? text + gap : text;
}
