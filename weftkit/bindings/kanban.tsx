import { createParts } from '#weftkit/bindings/create-parts.tsx';
import { kanban } from '#weftkit/core/components/kanban/kanban.ts';

export const {
  Root: Kanban,
  Column: KanbanColumn,
  Card: KanbanCard,
} = createParts(kanban, { root: 'div', column: 'div', card: 'button' });
