/*
 * Renders reference nodes in the editor through React and decides which DOM events on them reach
 * ProseMirror. Chips for people and bots get a card around them and aren't interactive themselves;
 * other kinds are interactive chips. A selected node gets an outline.
 */
import { type NodeViewProps, NodeViewWrapper, ReactNodeViewRenderer } from '@tiptap/react';
import { ReferenceNode } from '#common/card-text/reference-node.ts';
import type { Reference } from '#common/texts/references.ts';
import { WithCard } from '#storybook/src/components/app/message/mention.tsx';
import { ReferenceChip } from '#storybook/src/components/app/reference-chip/reference-chip.tsx';

/** References show as the same chips as everywhere. */
export const CardReference = ReferenceNode.extend({
  addNodeView: () => ReactNodeViewRenderer(CardReferenceView, { as: 'span', stopEvent }),
});

/**
 * What the editor still has to handle on a chip, so that dropping and the clipboard keep working
 * there.
 */
const FOR_EDITOR = /^(?:dragover|dragenter|drop|copy|cut|paste)$/;

/** Pressed, a chip opens what it stands for. Selected by that, it would be replaced by the next letter. */
function stopEvent({ event: { type, target } }: { event: Event }): boolean {
  // True keeps the event from the editor. A press beside the link or button still selects the
  // node.
  if (type === 'mousedown') return target instanceof Element && !!target.closest('a, button');
  return !FOR_EDITOR.test(type);
}

function CardReferenceView({ node, selected }: NodeViewProps) {
  const reference = node.attrs as Reference;
  const isSomebody = reference.kind === 'person' || reference.kind === 'bot';
  const chip = (
    <ReferenceChip
      reference={reference}
      interactive={!isSomebody}
      className={selected ? 'outline-2 outline-ring' : ''}
    />
  );
  return (
    <NodeViewWrapper as="span">
      {isSomebody ? (
        <WithCard called={reference.id} name={reference.label}>
          {chip}
        </WithCard>
      ) : (
        chip
      )}
    </NodeViewWrapper>
  );
}
