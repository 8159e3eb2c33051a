import { type NodeViewProps, NodeViewWrapper, ReactNodeViewRenderer } from '@tiptap/react';
import { ReferenceNode } from '#common/card-text/reference-node.ts';
import type { Reference } from '#common/texts/references.ts';
import { ReferenceChip } from '#storybook/src/components/app/reference-chip/reference-chip.tsx';

/** References show as the same chips as everywhere. */
export const CardReference = ReferenceNode.extend({
  addNodeView: () => ReactNodeViewRenderer(CardReferenceView, { as: 'span' }),
});

const CardReferenceView = ({ node, selected }: NodeViewProps) => (
  <NodeViewWrapper as="span">
    <ReferenceChip
      reference={node.attrs as Reference}
      className={selected ? 'outline-2 outline-ring' : ''}
    />
  </NodeViewWrapper>
);
