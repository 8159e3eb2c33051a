/*
 * Drags a card over a board of five columns and measures how the page keeps up. The drag goes
 * through real pointer events, and a counter passed down to the columns tells how often they
 * render meanwhile. For comparison, a plain element then follows the same path over an equal board
 * that nobody drags on. The two runs happen one after the other, and each removes its page before
 * it returns.
 */
import { memo, useState } from 'react';
import type { Figure } from '#bench/figure.ts';
import { firePointer, onTime, placeLive } from '#bench/frames.ts';
import { Kanban, KanbanCard, KanbanColumn } from '#weftkit/bindings/kanban.tsx';
import type { Lists } from '#weftkit/core/foundation/drag-and-drop/arrangement.ts';

/**
 * These names are both the keys of the lists and the order in which the columns are drawn.
 */
const COLUMNS = ['idea', 'open', 'doing', 'review', 'done'];
const CARDS = 100;

/**
 * The column is part of each card's name, such as "open-7", so names stay unique when a card moves
 * to another list.
 */
const everyCard: Lists = Object.fromEntries(
  COLUMNS.map((column) => [
    column,
    Array.from({ length: CARDS }, (_, index) => `${column}-${index}`),
  ]),
);

const CARD = { display: 'block', width: 180, height: 48, marginBottom: 6 } as const;

type ColumnProps = {
  readonly value: string;
  readonly cards: readonly string[] | undefined;
  readonly drawn: () => void;
};

/**
 * With memo, a column renders again when its value, its cards or its counter is another reference.
 * A drag therefore costs renders for just those columns whose array was replaced, and the board
 * has to pass the same drawn function along.
 */
const Column = memo(({ value, cards, drawn }: ColumnProps) => {
  drawn();
  return (
    <KanbanColumn value={value} style={{ height: 600, overflowY: 'auto' }}>
      {cards?.map((card) => (
        <KanbanCard key={card} value={card} style={CARD}>
          Ticket {card}
        </KanbanCard>
      ))}
    </KanbanColumn>
  );
});

function Board({ drawn }: Pick<ColumnProps, 'drawn'>) {
  const [lists, setLists] = useState(everyCard);
  return (
    <Kanban lists={lists} onListsChange={setLists} style={{ display: 'flex', gap: 12 }}>
      {({ lists: shown }) =>
        COLUMNS.map((column) => (
          <Column key={column} value={column} cards={shown[column]} drawn={drawn} />
        ))
      }
    </Kanban>
  );
}

/** Somewhere on a circle over the whole board. */
const pointAt = (frame: number) => ({
  x: 480 + 420 * Math.sin(frame / 20),
  y: 280 + 200 * Math.cos(frame / 20),
});

/**
 * The angle is frame / 20, so 240 frames make 12 radians, nearly two rounds of the circle.
 */
const FRAMES = 240;

async function dragCard() {
  let draws = 0;
  const { container, draw, remove } = placeLive();
  draw(<Board drawn={() => draws++} />);
  firePointer(container.querySelector('button'), 'pointerdown', { x: 20, y: 20 });
  // Drops the renders of the first draw and of the press, so that the moves alone are counted.
  draws = 0;
  const smooth = await onTime(FRAMES, (frame) =>
    firePointer(document, 'pointermove', pointAt(frame)),
  );
  // Taken before the pointer is released, because the drop may render columns too. 480 renders in
  // 240 frames would give 2.
  const drawn = draws / FRAMES;
  firePointer(document, 'pointerup', pointAt(FRAMES));
  remove();
  return { smooth, drawn };
}

/** The least that a drag needs: something moves over the same page. */
async function dragPlain() {
  const { container, draw, remove } = placeLive();
  draw(
    <>
      <Board drawn={() => {}} />
      <div style={{ ...CARD, position: 'fixed', top: 0, left: 0 }}>Ticket</div>
    </>,
  );
  // The loose card has to stay the last element of the fragment, or something else would be moved.
  const card = container.lastElementChild;
  const smooth = await onTime(FRAMES, (frame) => {
    const { x, y } = pointAt(frame);
    // Written straight to the style, so React has no part in the movement.
    if (card instanceof HTMLElement) card.style.translate = `${x}px ${y}px`;
  });
  remove();
  return smooth;
}

export default async function board(): Promise<Figure[]> {
  const { smooth, drawn } = await dragCard();
  return [
    {
      name: 'frames of 100 on time, a card dragged over 500 others',
      unit: 'count',
      ours: smooth,
      bare: await dragPlain(),
    },
    { name: 'columns drawn for each frame of it, of five', unit: 'renders', ours: drawn },
  ];
}
