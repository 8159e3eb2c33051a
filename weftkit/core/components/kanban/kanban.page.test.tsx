/*
 * Tests the kanban board in a page through its React components, with keys, mouse and touch. Board
 * plays the owner who keeps the lists, and show mounts it and hands back what a test reads: the
 * columns as a string, the moves the owner was told of, and the names that were drawn. A test may
 * also change the lists from outside, as another person would, while a card is held or focused.
 * Much of what follows a gesture comes later, so many checks poll.
 */
import { memo, useState } from 'react';
import { flushSync } from 'react-dom';
import { expect, test } from 'vitest';
import { Kanban, KanbanCard, KanbanColumn } from '#weftkit/bindings/kanban.tsx';
import type { KanbanDetails, kanban } from '#weftkit/core/components/kanban/kanban.ts';
import type { Lists } from '#weftkit/core/foundation/drag-and-drop/arrangement.ts';
import { createController } from '#weftkit/core/foundation/kernel/controller.ts';
import { hold, holdKey, press, pressKeys } from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused, hearAnnouncements } from '#weftkit/testing/questions.ts';
import { holdTime } from '#weftkit/testing/time.ts';

const COLUMNS = ['todo', 'doing', 'done'];
const LABELS: Record<string, string> = { todo: 'To do', doing: 'Doing', done: 'Done' };

/**
 * Shared by the boards of all tests here; the test that moves a card by name calls it directly.
 */
const controller = createController<ReturnType<typeof kanban>['api']>();

type BoardProps = {
  start: Lists;
  told: (lists: Lists, details: KanbanDetails) => void;
  /** Hears of columns and cards. */
  drawn: (name: string) => void;
  /**
   * Board puts its setter in here, so a test can replace the lists without a gesture.
   */
  change: { current: (lists: Lists) => void };
};

type ColumnProps = Pick<BoardProps, 'drawn'> & { value: string; cards: readonly string[] };

/**
 * memo compares props by identity. A column is skipped only if its cards are the very same array
 * as before, which is what the tests of drawn names rely on.
 */
const Column = memo(({ value, cards, drawn }: ColumnProps) => {
  drawn(value);
  return (
    <KanbanColumn
      value={value}
      style={{ width: 150, height: 400, overflowY: 'auto', background: '#eee' }}
    >
      {cards.map((card) => (
        <KanbanCard
          key={card}
          value={card}
          data-card={card}
          style={() => {
            // The style is a function, so its call tells that this card was drawn, apart from its
            // column.
            drawn(card);
            return { display: 'block', width: 140, height: 40 };
          }}
        >
          {card}
        </KanbanCard>
      ))}
    </KanbanColumn>
  );
});

function Board({ start, told, drawn, change }: BoardProps) {
  const [lists, setLists] = useState(start);
  change.current = setLists;
  return (
    <Kanban
      lists={lists}
      controller={controller}
      columnLabel={(column) => LABELS[column] ?? column}
      cardLabel={(card) => `Card ${card}`}
      onListsChange={(next, details) => {
        // told may cancel the details, so canceled is read after it. A refused change leaves the
        // owner's lists as they were.
        told(next, details);
        if (!details.canceled) setLists(next);
      }}
      style={{ display: 'flex', gap: 10 }}
    >
      {({ lists: shown }) =>
        COLUMNS.map((column) => {
          // A column that the lists don't name is not drawn. One with no cards is an empty array,
          // which is truthy, and is drawn.
          const cards = shown[column];
          return cards && <Column key={column} value={column} cards={cards} drawn={drawn} />;
        })
      }
    </Kanban>
  );
}

function show({
  refuses = false,
  start = { todo: ['a', 'b', 'c'], doing: ['d'], done: [] } as Lists,
} = {}) {
  const moves: string[] = [];
  const drawn = new Set<string>();
  const change: BoardProps['change'] = { current: () => {} };
  const { container, unmount } = mount(
    <Board
      start={start}
      change={change}
      drawn={(name) => drawn.add(name)}
      told={(_lists, details) => {
        const { reason, key, from, to, index } = details;
        moves.push(`${reason}: ${key} ${from} > ${to} ${index}`);
        if (refuses) details.cancel();
      }}
    />,
  );
  const card = (name: string) => find(container, `[data-card=${name}]`);
  // Joins the cards of a column and puts a bar between columns: "abc|d|" is three cards, one card
  // and an empty third column.
  const shown = () =>
    Array.from(container.querySelectorAll('[data-slot=kanban-column]'), (column) =>
      Array.from(column.children, (one) => one.textContent).join(''),
    ).join('|');
  return {
    container,
    card,
    shown,
    moves,
    drawn,
    // Reads current at the time of the call, since Board sets it anew on each render.
    change: (lists: Lists) => change.current(lists),
    unmount,
  };
}

test('a card is moved by keys, and each step is heard', async () => {
  const said = hearAnnouncements();
  const { card, shown, moves } = show();
  // The spoken positions count from 1. From the first place in To do, ArrowRight leads to the
  // first place in Doing, before d; End then puts b after d.
  const steps: [key: string, shows: string, says: string][] = [
    ['Space', 'abc|d|', 'Picked up Card b, To do, position 2 of 3.'],
    ['ArrowUp', 'bac|d|', 'Card b, To do, position 1 of 3.'],
    ['ArrowRight', 'ac|bd|', 'Card b, Doing, position 1 of 2.'],
    ['End', 'ac|db|', 'Card b, Doing, position 2 of 2.'],
    ['ArrowRight', 'ac|d|b', 'Card b, Done, position 1 of 1.'],
    ['Space', 'ac|d|b', 'Dropped Card b in Done, position 1 of 1.'],
  ];
  card('b').focus();
  for (const [key, shows, says] of steps) {
    await pressKeys(key);
    // Waits for the words first; the columns must then show the step already, without another
    // wait.
    await expect.poll(() => said.at(-1)).toBe(says);
    expect(shown()).toBe(shows);
    // In another column the card is a new element, so the focus has to be brought to it again.
    await expect.poll(() => focused()?.textContent).toBe('b');
  }
  // Five steps on the way, but the owner hears of one change, at the drop.
  expect(moves).toEqual(['move-key: b todo > done 0']);
});

// Three ways to end a move without a result. Space drops the card, and the owner cancels that. Tab
// takes the focus along, so for it the test asks only that b has lost it.
test.each([
  { name: 'Escape', keys: ['Escape'], focus: 'b' },
  { name: 'Tab', keys: ['Tab'], focus: undefined },
  { name: 'an owner who refuses', keys: ['Space'], focus: 'b', refuses: true },
])('$name puts the card back', async ({ keys, focus, refuses }) => {
  const said = hearAnnouncements();
  const { card, shown } = show({ refuses });
  card('b').focus();
  await pressKeys('Space', 'ArrowRight', ...keys);
  await expect.poll(shown).toBe('abc|d|');
  await expect.poll(() => said.at(-1)).toBe('Moved Card b back to To do, position 2 of 3.');
  if (focus) await expect.poll(() => focused()?.textContent).toBe(focus);
  else expect(focused()?.textContent).not.toBe('b');
});

test('Enter on a resting card is its click, and a held Space picks it up once', async () => {
  const { card, shown } = show();
  let clicks = 0;
  card('a').addEventListener('click', () => clicks++);
  card('a').focus();
  await pressKeys('Enter');
  expect(clicks).toBe(1);
  // A repeat taken for another Space would drop the card, and the ArrowDown below would then move
  // nothing.
  await (await holdKey('Space', 4))();
  await pressKeys('ArrowDown', 'Enter');
  await expect.poll(shown).toBe('bac|d|');
  // The Enter that drops the card must not count as a click too.
  expect(clicks).toBe(1);
});

test('a card is dragged, and only the columns that change are drawn', async () => {
  const { container, card, shown, moves, drawn } = show();
  const held = await hold(card('a'));
  await held.moveBy(2, 0);
  expect(shown()).toBe('abc|d|');
  // Forgets the names from the first drawing, so that what follows holds only those the drag
  // causes.
  drawn.clear();
  // A column is 150 wide with a gap of 10, so 160 leads one column on. The 50 down put the card
  // below d.
  await held.moveBy(160, 50);
  await expect.poll(shown).toBe('bc|da|');
  // done isn't among them: its list stayed the same array, so memo skipped it.
  expect([...drawn].sort()).toEqual(['a', 'b', 'c', 'd', 'doing', 'todo']);
  expect(find(container, '[data-over]').ariaLabel).toBe('Doing');
  expect(document.querySelectorAll('[data-drag-preview]')).toHaveLength(1);
  await held.release();
  expect([moves, shown()]).toEqual([['drag: a todo > doing 1'], 'bc|da|']);
  await expect.poll(() => focused()?.textContent).toBe('a');
  expect(document.querySelector('[data-drag-preview]')).toBeNull();

  window.focus();
  const again = await hold(card('b'));
  // Twice 160 is the third column. Escape returns b to the board as the first drop left it, and
  // letting go of the pointer afterwards changes nothing.
  await again.moveBy(320, 0);
  await expect.poll(shown).toBe('c|da|b');
  await pressKeys('Escape');
  await again.release();
  await expect.poll(shown).toBe('bc|da|');
});

test('what somebody else moves draws two columns, and asks nothing of the cards in others', () => {
  const { shown, drawn, change } = show({ start: { todo: ['a', 'b'], doing: ['c'], done: ['d'] } });
  drawn.clear();
  // flushSync renders at once, so the checks need no polling. The list for done is a new array
  // with the same content, and its column still must not be drawn.
  flushSync(() => change({ todo: ['a'], doing: ['b', 'c'], done: ['d'] }));
  expect(shown()).toBe('a|bc|d');
  expect([...drawn].sort()).toEqual(['a', 'b', 'c', 'doing', 'todo']);
});

test('a card held at the edge of a long column scrolls it, and lands where that leads', async () => {
  const many = Array.from({ length: 40 }, (_, index) => `n${index}`);
  const { card, moves, container } = show({ start: { todo: many, doing: ['d'], done: [] } });
  const column = find(container, '[data-slot=kanban-column]');
  const held = await hold(card('n0'));
  const { bottom, left } = column.getBoundingClientRect();
  const from = card('n0').getBoundingClientRect();
  // Counts from the middle of the card, 20 being half its height, to a point 5 pixels above the
  // lower edge of the column.
  await held.moveBy(left + 70 - (from.left + from.width / 2), bottom - 5 - (from.top + 20));
  // Forty cards of 40 pixels are about 1600 in a column 400 high. At the end, what is scrolled and
  // what is visible add up to the full height.
  await expect.poll(() => column.scrollTop + column.clientHeight).toBe(column.scrollHeight);
  await held.release();
  // Without n0 there are 39 others, so 39 is the last place and 38 the one before it.
  expect(moves).toEqual([expect.stringMatching(/^drag: n0 todo > todo 3[89]$/)]);
});

test.each([
  {
    name: 'is kept where it is when others join',
    to: { todo: ['x', 'a', 'b', 'c'], doing: ['y', 'd'], done: [] },
    shows: 'xac|byd|',
  },
  {
    name: 'goes when somebody deletes it',
    to: { todo: ['a', 'c'], doing: ['d'], done: [] },
    shows: 'ac|d|',
  },
  {
    name: 'goes back when its column is deleted',
    to: { todo: ['a', 'b', 'c', 'd'], done: [] },
    shows: 'abcd|',
  },
] as { name: string; to: Lists; shows: string }[])('a held card $name', async ({ to, shows }) => {
  for (const by of ['keys', 'pointer']) {
    const { card, shown, change, unmount } = show();
    // Stays empty for the keyboard, so both ways of holding can end by the same call.
    let release: () => Promise<unknown> = async () => {};
    if (by === 'keys') {
      card('b').focus();
      await pressKeys('Space', 'ArrowRight', 'Home');
    } else {
      const held = await hold(card('b'));
      // One column to the right, and far enough up to land above d, where Home puts it for the
      // keys.
      await held.moveBy(160, -60);
      ({ release } = held);
    }
    await expect.poll(shown).toBe('ac|bd|');
    change(to);
    await expect.poll(shown).toBe(shows);
    await release();
    await expect.poll(shown).toBe(shows);
    unmount();
  }
});

test('a card is moved by its name as well, as a command does', async () => {
  const said = hearAnnouncements();
  const { shown, moves } = show();
  expect(controller.cards()?.[3]).toEqual({ value: 'd', label: 'Card d (Doing)' });
  // Both names are labels and differ in case from "Card d" and "To do".
  expect(controller.moveCard('card D', 'to do', 0)).toBe(true);
  expect(controller.moveCard('card D', 'nowhere')).toBe(false);
  await expect.poll(shown).toBe('dabc||');
  expect(moves).toEqual(['imperative: d doing > todo 0']);
  // Compares the whole list, so a move by name must say one thing and no pick-up before it.
  await expect.poll(() => said).toEqual(['Dropped Card d in To do, position 1 of 4.']);
});

test('a press elsewhere lets go of a card that the keyboard picked up', async () => {
  const { card, shown } = show();
  card('b').focus();
  await pressKeys('Space', 'ArrowRight');
  await expect.poll(shown).toBe('ac|db|');
  await press(card('c'));
  await expect.poll(shown).toBe('abc|d|');
});

test('a board that goes in the middle of a drag leaves nothing behind', async () => {
  // Starts to count before the board is mounted, so that what the board adds is included.
  const left = countLeftovers();
  const { card, unmount } = show();
  const held = await hold(card('a'));
  await held.moveBy(160, 0);
  // The pointer is still down here; its release comes when the card is gone.
  unmount();
  await held.release();
  await expect.poll(left).toEqual({ listeners: 0, observers: 0 });
  expect(document.querySelector('[data-drag-preview]')).toBeNull();
});

// Deleted from the second place, b passes the focus to c, which takes that place. With c gone as
// well it goes to a, the one that is left in the column. Without the column it goes to d.
test.each<{ others: string; lists: Lists; focus: string }>([
  {
    others: 'moves the card',
    lists: { todo: ['a', 'c'], doing: ['b', 'd'], done: [] },
    focus: 'b',
  },
  { others: 'deletes it', lists: { todo: ['a', 'c'], doing: ['d'], done: [] }, focus: 'c' },
  { others: 'deletes it and the last', lists: { todo: ['a'], doing: ['d'], done: [] }, focus: 'a' },
  { others: 'removes its column', lists: { doing: ['d'], done: [] }, focus: 'd' },
])('the focus goes on from its place when somebody else $others', async ({ lists, focus }) => {
  const { card, change } = show();
  card('b').focus();
  change(lists);
  await expect.poll(() => focused()?.textContent).toBe(focus);
});

test('a finger takes a card along that it rested on, and scrolls the column that it moves over', async () => {
  const todo = [...'abcdefghijklmno'];
  const { container, card, shown, moves } = show({ start: { todo, doing: ['z'], done: [] } });
  const finger = await hold(card('b'), { by: 'touch' });
  // The finger has to rest until the card is taken; a move before that would scroll instead.
  await expect.poll(() => card('b').dataset.grabbed).toBe('');
  await finger.moveBy(0, 6);
  for (let step = 0; step < 4; step++) await finger.moveBy(40, 0);
  // Four steps of 40 are one column. The pattern lets b stand before or after z.
  await expect.poll(shown).toMatch(/^acdefghijklmno\|.?b/);
  await finger.release();
  await expect.poll(() => moves).toHaveLength(1);

  const column = find(container, '[data-slot=kanban-column]');
  // However long the machine takes for the first step, this finger hasn't rested.
  const { soon } = holdTime();
  const swipe = await hold(card('e'), { by: 'touch' });
  // Moves 120 pixels up without a rest. The 14 cards left are about 560 high in a column of 400,
  // so there is room to scroll more than 50.
  for (let step = 0; step < 6; step++) await swipe.moveBy(0, -20);
  await swipe.release();
  await soon(() => column.scrollTop).toBeGreaterThan(50);
  // Still the one move from before: the swipe took no card along.
  expect(moves).toHaveLength(1);
});
