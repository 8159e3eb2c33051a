import type { ReactNode } from 'react';
import { createParts, type PartProps } from '#weftkit/bindings/create-parts.tsx';
import { settledHandle } from '#weftkit/bindings/preview.ts';
import { HandleScope, useHandle } from '#weftkit/bindings/scope.tsx';
import { kanban } from '#weftkit/core/components/kanban/kanban.ts';

const parts = createParts(kanban, { root: 'div', column: 'div', card: 'button' });

export const Kanban = parts.Root;
export const KanbanCard = parts.Card;

type ColumnProps = PartProps<typeof kanban.slots, 'column', 'div'>;

/** Lists that change draw their columns. Cards know nothing of them, and there may be a thousand. */
export function KanbanColumn({ children, ...props }: ColumnProps) {
  const board = settledHandle(useHandle(kanban));
  const inside = (content: ReactNode) => <HandleScope handle={board}>{content}</HandleScope>;
  return (
    <parts.Column {...props}>
      {typeof children === 'function' ? (state) => inside(children(state)) : inside(children)}
    </parts.Column>
  );
}
