import { createParts, type RootProps, splitOptions } from '#weftkit/bindings/create-parts.tsx';
import { settledHandle } from '#weftkit/bindings/preview.ts';
import { HandleScope } from '#weftkit/bindings/scope.tsx';
import { usePartElement } from '#weftkit/bindings/use-part.tsx';
import { usePrimitive } from '#weftkit/bindings/use-primitive.ts';
import { kanban } from '#weftkit/core/components/kanban/kanban.ts';

/**
 * Its children are a function of the lists: only there is the card on its way among the others. Columns
 * and cards know nothing of lists. There may be a thousand cards, and React would look through all of them
 * for whoever reads a context that changed.
 */
export function Kanban(given: RootProps<typeof kanban.options, typeof kanban.slots, 'div'>) {
  const [options, props] = splitOptions(kanban, given);
  const board = usePrimitive(kanban, options);
  return (
    <HandleScope handle={settledHandle(board)}>
      {usePartElement(board, 'root', {}, props)}
    </HandleScope>
  );
}

export const { Column: KanbanColumn, Card: KanbanCard } = createParts(kanban, {
  column: 'div',
  card: 'button',
});
