/** What the description of a card may hold while it's written. */
import { Extension, getSchema, Node } from '@tiptap/core';
import { TaskItem, TaskList } from '@tiptap/extension-list';
import StarterKit from '@tiptap/starter-kit';
import { ReferenceNode } from '#common/card-text/reference-node.ts';
import { channelLink } from '#common/texts/chat-dialect/channel-link.ts';

/**
 * A block that shows as its markdown: a table, a picture, a spoiler, or anything else that the editor
 * would otherwise lose.
 */
const SourceBlock = Node.create({
  name: 'source',
  group: 'block',
  content: 'text*',
  marks: '',
  code: true,
  defining: true,
  whitespace: 'pre',
  parseHTML: () => [{ tag: 'pre[data-source]', preserveWhitespace: 'full' }],
  renderHTML: () => ['pre', { 'data-source': '', dir: 'auto' }, 0],
});

/** Whether blank lines part the items of a list: it looks alike, and is written back as it was. */
const ListSpacing = Extension.create({
  name: 'listSpacing',
  addGlobalAttributes: () => [
    {
      types: ['bulletList', 'orderedList', 'taskList'],
      attributes: { tight: { default: true, rendered: false } },
    },
  ],
});

/** Undo belongs to the shared document, and Markdown knows no underlines. */
export const basics = [
  StarterKit.configure({
    undoRedo: false,
    underline: false,
    trailingNode: false,
    link: {
      openOnClick: false,
      autolink: false,
      isAllowedUri: (url, { defaultValidate }) => defaultValidate(url) || !!channelLink(url),
    },
  }),
  SourceBlock,
  ListSpacing,
  TaskList,
  TaskItem.configure({
    nested: true,
    a11y: { checkboxLabel: ({ firstChild }) => firstChild?.textContent || 'Task' },
  }),
];

export const cardSchema = getSchema([...basics, ReferenceNode]);
