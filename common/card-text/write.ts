/** Writes the blocks of a description as markdown. */
import type { Node } from '@tiptap/pm/model';
import { defaultMarkdownSerializer, MarkdownSerializer } from 'prosemirror-markdown';
import { formatReference, type Reference } from '#common/texts/references.ts';

const MARKS = /[\\`*~[\]<]|\|(?=\|)|(?<=\|)\||(?<![\p{L}\p{N}])_|_(?![\p{L}\p{N}])/gu;
/** An address is read as it stands. */
const ADDRESS = /(https?:\/\/[^\s<]+)/;
const ENTITY = /&(?=#?\w+;)/g;
/** What would begin a list, a heading, a quote or small print, or draw a line under the text above. */
const OPENING = /^(?:[-+](?=\s|$)|#{1,6}(?=\s|$)|>|-#(?=\s)|[-=]+(?=\s*$)|[|:](?=[-|:\s]*$))/;
const NUMBER = /^(\d{1,9})([.)])(?=\s|$)/;

function escapeText(text: string, beginsLine: boolean) {
  const escaped = text
    .split(ADDRESS)
    .map((piece, index) =>
      index % 2 ? piece : piece.replace(MARKS, '\\$&').replace(ENTITY, '\\&'),
    )
    .join('');
  if (!beginsLine) return escaped;
  // Blanks at the start show nowhere, but four of them would make code.
  return escaped.trimStart().replace(OPENING, '\\$&').replace(NUMBER, '$1\\$2');
}

const { nodes, marks } = defaultMarkdownSerializer;
const { blockquote, list_item: listItem, paragraph, heading } = nodes;

const createSerializer = ({ bullet, point }: ListMarks) =>
  new MarkdownSerializer(
    {
      ...(blockquote && { blockquote }),
      ...(paragraph && { paragraph }),
      ...(heading && { heading }),
      ...(listItem && { listItem, taskItem: listItem }),
      codeBlock(state, node) {
        const longest = node.textContent.match(/`{3,}/g)?.sort().at(-1);
        const fence = longest ? `${longest}\`` : '```';
        state.write(`${fence}${node.attrs.language ?? ''}\n`);
        state.text(node.textContent, false);
        state.write('\n');
        state.write(fence);
        state.closeBlock(node);
      },
      source(state, node) {
        state.text(node.textContent, false);
        state.closeBlock(node);
      },
      horizontalRule(state, node) {
        state.write('---');
        state.closeBlock(node);
      },
      bulletList: (state, node) => state.renderList(node, '  ', () => `${bullet} `),
      taskList: (state, node) =>
        state.renderList(node, '  ', (index) => {
          const mark = node.child(index).attrs.checked ? 'x' : ' ';
          return `${bullet} [${mark}] `;
        }),
      orderedList(state, node) {
        const start = Number(node.attrs.start ?? 1);
        const width = `${start + node.childCount - 1}`.length + 2;
        state.renderList(node, ' '.repeat(width), (index) =>
          `${start + index}${point} `.padEnd(width),
        );
      },
      hardBreak(state, _node, parent, index) {
        if (index < parent.childCount - 1) state.write('\n');
      },
      reference(state, node) {
        state.write(formatReference(node.attrs as Reference));
      },
      text(state, node, parent, index) {
        const before = index > 0 ? parent.child(index - 1).type.name : 'hardBreak';
        state.text(escapeText(node.text ?? '', before === 'hardBreak'), false);
      },
    },
    {
      ...(marks.em && { italic: marks.em }),
      ...(marks.strong && { bold: marks.strong }),
      ...(marks.link && { link: marks.link }),
      ...(marks.code && { code: marks.code }),
      strike: { open: '~~', close: '~~', mixable: true, expelEnclosingWhitespace: true },
    },
    { hardBreakNodeName: 'hardBreak' },
  );

type ListMarks = { readonly bullet: '-' | '*'; readonly point: '.' | ')' };

/**
 * Two lists side by side need marks of their own, or they'd be read as one: `before` is the markdown of
 * the list above. Lists stand as tight as people write them.
 */
export function writeBlock(block: Node, before = ''): string {
  const serializer = createSerializer({
    bullet: before.startsWith('-') ? '*' : '-',
    point: /^\d+\./.test(before) ? ')' : '.',
  });
  const parent = block.type.schema.topNodeType.create(null, block);
  return serializer.serialize(parent, { tightLists: true });
}
