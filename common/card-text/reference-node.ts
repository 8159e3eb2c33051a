/** A reference within rich text: one chip that is chosen, moved and removed as a whole. */
import { mergeAttributes, Node } from '@tiptap/core';

const attribute = (name: string, fallback: string) => ({
  default: fallback,
  parseHTML: (element: HTMLElement) => element.getAttribute(`data-${name}`) ?? fallback,
  renderHTML: (attributes: Record<string, unknown>) => ({ [`data-${name}`]: attributes[name] }),
});

export const ReferenceNode = Node.create({
  name: 'reference',
  group: 'inline',
  inline: true,
  atom: true,

  addAttributes: () => ({
    kind: attribute('kind', 'card'),
    id: attribute('id', ''),
    label: {
      default: '',
      parseHTML: (element) => element.textContent,
      // It stands in the element as its text.
      rendered: false,
    },
  }),
  parseHTML: () => [{ tag: 'span[data-reference]' }],
  renderHTML: ({ node, HTMLAttributes }) => [
    'span',
    mergeAttributes(HTMLAttributes, { 'data-reference': '' }),
    `${node.attrs.label}`,
  ],
  renderText: ({ node }) => `${node.attrs.label}`,
});
