/** The cards of ten projects, and the tickets of a large one. */
import { memo } from 'react';
import type { CardGroup, ProjectRecord } from '#backend/records/project.ts';
import { type Figure, median } from '#bench/figure.ts';
import { firePointer, onTime, painted, placeLive } from '#bench/frames.ts';
import { mount } from '#bench/mount.ts';
import { ProjectBoard } from '#storybook/src/components/app/project/board/project-board.tsx';
import { ProjectTickets } from '#storybook/src/components/app/project/tickets/project-tickets.tsx';
import '#storybook/src/styles.css';
import { emptyTicketFilters, filteredTickets } from '#storybook/src/lib/tickets/filter.ts';
import { ticketRefs } from '#storybook/src/lib/tickets/refs.ts';
import { writeValue } from '#weftkit/core/foundation/forms/field-value.ts';

/**
 * Counted rounds. mountBoard adds a warm-up round to them, and moveOne takes four turns for each.
 */
const ROUNDS = 10;
const DRAGS = 5;
const STATUSES = ['open', 'in_progress', 'blocked', 'done'];
const nothing = () => {};
const wait = async () => {};

/**
 * The status goes round by index, so index 6 is 'blocked' and a project of 100 tickets has 25 of
 * each. Here `at` grows by 1,000 per index, which keeps the times distinct and in order.
 */
const ticket = (id: string, index: number, detail: string): ProjectRecord => ({
  id,
  key: id,
  version: 1,
  kind: 'goal',
  title: `Mend the lamp of bench ${index}, before it rains`,
  detail,
  status: STATUSES[index % STATUSES.length] ?? 'open',
  by: 'ann',
  at: 1_772_000_000_000 + index * 1_000,
  number: index + 1,
  reviews: [],
  responses: [],
});

/**
 * Ten projects of 100 records make the 1,000 cards. The ids carry the project, as in p3-42, so no
 * two cards share one. The benches start from this one array, and moved copies what it changes
 * instead of writing into it.
 */
const groups: CardGroup[] = Array.from({ length: 10 }, (_, project) => ({
  groupId: `project-${project}`,
  name: `Project ${project}`,
  url: '',
  loose: false,
  canEdit: true,
  paused: false,
  team: [],
  threads: [],
  records: Array.from({ length: 100 }, (_, index) =>
    ticket(`p${project}-${index}`, index, 'It flickers.'),
  ),
}));

/**
 * The handlers `nothing` and `wait` live at the top of the module, so they stay the same functions
 * from draw to draw, while onMove is a new function at each call.
 */
const board = (shown: readonly CardGroup[]) => (
  <div className="flex h-200 flex-col">
    <ProjectBoard
      groups={shown}
      failed={false}
      onRetry={nothing}
      onMake={wait}
      onMove={async () => undefined}
      onOpenThread={nothing}
      onOpenProject={nothing}
    />
  </div>
);

/**
 * The plain side is the board's own markup, read from a sample that is unmounted before the clock
 * starts. Both sides therefore put the same elements on the page, and the gap between them is the
 * cost of building them through React.
 */
async function mountBoard() {
  const times = { ours: [] as number[], bare: [] as number[] };
  const sample = mount(board(groups));
  const html = sample.container.innerHTML;
  sample.unmount();
  for (let round = 0; round <= ROUNDS; round++) {
    const begun = performance.now();
    const { unmount } = mount(board(groups));
    const ours = performance.now() - begun;
    unmount();
    await painted();

    const again = performance.now();
    const plain = document.createElement('div');
    document.body.append(plain);
    plain.innerHTML = html;
    // Asking for a box makes the browser lay out the page now, so the plain time holds parsing and
    // layout and not just the insertion.
    plain.getBoundingClientRect();
    const bare = performance.now() - again;
    plain.remove();
    await painted();
    // Round 0 warms up and is dropped. The loop runs up to and including ROUNDS, which leaves ten
    // times on each side.
    if (!round) continue;
    times.ours.push(ours);
    times.bare.push(bare);
  }
  return { ours: median(times.ours), bare: median(times.bare) };
}

/** Somebody else gives a card of one project another status. */
function moved(now: readonly CardGroup[], turn: number): CardGroup[] {
  // One number picks both project and place: turn 13 changes record 13 of project 3. Its status
  // steps on through STATUSES, and 'done' goes back to 'open'. Groups and records that don't
  // change keep their identity, so a memoised part can tell them from the one that did.
  return now.map((group, index) =>
    index === turn % now.length
      ? {
          ...group,
          records: group.records.map((record, place) =>
            place === turn % group.records.length
              ? {
                  ...record,
                  version: record.version + 1,
                  status: STATUSES[(STATUSES.indexOf(record.status) + 1) % 4] ?? 'open',
                }
              : record,
          ),
        }
      : group,
  );
}

/**
 * Each of the 40 turns builds on the list of the turn before. As the turn stays below 100, it
 * reaches a different card each time.
 */
async function moveOne() {
  const times: number[] = [];
  const { draw, remove } = placeLive();
  let shown: readonly CardGroup[] = groups;
  draw(board(shown));
  for (let turn = 0; turn < 4 * ROUNDS; turn++) {
    // Lets the previous draw reach the screen first, so that its painting doesn't fall into the
    // next time. The new list is also made before the clock starts.
    await painted();
    shown = moved(shown, turn);
    const begun = performance.now();
    draw(board(shown));
    times.push(performance.now() - begun);
  }
  remove();
  return median(times);
}

const FRAMES = 240;
/**
 * An ellipse around 580, 400: x runs between 40 and 1120, y between 150 and 650. One loop takes
 * about 126 frames, so 240 frames go round almost twice.
 */
const pointAt = (frame: number) => ({
  x: 580 + 540 * Math.sin(frame / 20),
  y: 400 + 250 * Math.cos(frame / 20),
});
/** Two a second. */
const isMove = (frame: number) => frame % 30 === 15;

/** A card is dragged over all others while two of them change each second. */
async function dragWhileOthersMove() {
  const { container, draw, remove } = placeLive();
  let shown: readonly CardGroup[] = groups;
  draw(board(shown));
  await painted();
  const card = container.querySelector('[data-card]');
  const { x = 0, y = 0 } = card?.getBoundingClientRect() ?? {};
  firePointer(card, 'pointerdown', { x: x + 20, y: y + 20 });
  const smooth = await onTime(FRAMES, (frame) => {
    firePointer(document, 'pointermove', pointAt(frame));
    // Eight of the 240 frames pass, from 15 to 225 in steps of 30. They all end in 5, so moved
    // changes the project at index 5 each time, at the places 15, 45, 75, 5, 35, 65, 95 and 25.
    if (!isMove(frame)) return;
    shown = moved(shown, frame);
    draw(board(shown));
  });
  // Ends the drag while the board is still there, before it is removed.
  firePointer(document, 'pointerup', pointAt(FRAMES));
  remove();
  return smooth;
}

/** The same cards as plain HTML: one follows the pointer, and two a second change their column. */
async function dragPlainCards() {
  const sample = mount(board(groups));
  const html = sample.container.innerHTML;
  sample.unmount();
  const plain = document.createElement('div');
  document.body.append(plain);
  plain.innerHTML = html;
  await painted();
  const cards = [...plain.querySelectorAll<HTMLElement>('[data-card]')];
  const [dragged] = cards;
  if (!dragged) throw new Error('No card');
  // A fixed card is out of the flow, so moving it doesn't shift the others. It starts in the top
  // left corner, which lets translate take the pointer's coordinates as they are.
  dragged.style.cssText = 'position: fixed; inset: 0 auto auto 0; width: 276px';
  // Collected before the card leaves its column, so that the column counts even if this was its
  // one card.
  const lists = new Set(cards.map((card) => card.parentElement));
  plain.append(dragged);
  const smooth = await onTime(FRAMES, (frame) => {
    const { x, y } = pointAt(frame);
    dragged.style.translate = `${x}px ${y}px`;
    // The frame doubles as the index: frame 45 moves card 45. The lowest is 15, so the dragged
    // card at 0 is left alone, and an index past the end is passed over.
    const card = isMove(frame) && cards[frame];
    // The first list that isn't the card's own takes it, so a card of the first list goes to the
    // second, and the others go to the first.
    if (card) [...lists].find((list) => list !== card.parentElement)?.prepend(card);
  });
  plain.remove();
  return smooth;
}

/** In turns, so that a busy moment of the machine strikes both. */
async function dragInTurns() {
  const smooth = { ours: [] as number[], bare: [] as number[] };
  for (let round = 0; round < DRAGS; round++) {
    smooth.ours.push(await dragWhileOthersMove());
    smooth.bare.push(await dragPlainCards());
  }
  return { ours: median(smooth.ours), bare: median(smooth.bare) };
}

/**
 * 59 characters 136 times make 8,024 for each ticket, so the 500 details come to about four
 * million characters.
 */
const LONG = 'The lamp over the bench flickers when the band saw starts. '.repeat(136);
const tickets = filteredTickets(
  Array.from({ length: 500 }, (_, index) => ticket(`t${index}`, index, LONG)),
  emptyTicketFilters,
);
const refs = Object.fromEntries(ticketRefs(tickets, 'Lamps'));

/**
 * It takes no props, so memo lets a draw from above pass it by, and the arrays and functions
 * written inline aren't made anew. No prop carries the search text either, so a letter costs what
 * ProjectTickets does by itself.
 */
const Tickets = memo(() => (
  <div className="flex h-200 flex-col">
    <ProjectTickets
      projectId="lamps"
      project={{ records: tickets, team: [], threads: [], canEdit: true, initialized: true }}
      tickets={tickets}
      refs={refs}
      failed={false}
      onRetry={nothing}
      assignees={[]}
      selected={undefined}
      onSelect={nothing}
      onChange={wait}
      onChangeAll={async () => []}
      onMake={async () => tickets[0] as ProjectRecord}
      onOpenChat={nothing}
      onOpenPull={nothing}
      answerTo={() => null}
    />
  </div>
));

async function searchTickets() {
  const letters: number[] = [];
  const { container, unmount } = mount(<Tickets />);
  // Nobody types at once.
  await new Promise((done) => setTimeout(done, 1_000));
  const field = container.querySelector<HTMLInputElement>('input[type="search"]');
  if (!field) throw new Error('No field to search in');
  // Grows by a letter at a time, as typing does. As plain text, 'bench' stands in every title and
  // detail, while 'bench 12' stands in eleven titles, 12 and 120 to 129, and in no detail.
  for (const text of ['b', 'be', 'ben', 'benc', 'bench', 'bench ', 'bench 1', 'bench 12']) {
    const pressed = performance.now();
    writeValue(field, text, { asUser: true });
    await painted();
    letters.push(performance.now() - pressed);
    // The pause parts the letters like a typist's and stays out of the measured time.
    await new Promise((done) => setTimeout(done, 120));
  }
  unmount();
  return letters;
}

/**
 * The awaits in the array run one after another in the order written, so no two measurements
 * overlap. The search runs once, and its eight times give both the median and the slowest letter.
 */
export default async function cards(): Promise<Figure[]> {
  const letters = await searchTickets();
  return [
    { name: 'mount 1,000 cards of ten projects', unit: 'ms', ...(await mountBoard()) },
    { name: 'draw one of them that somebody else moves', unit: 'ms', ours: await moveOne() },
    {
      name: 'frames of 100 on time, a card dragged while two others a second move',
      unit: 'count',
      ...(await dragInTurns()),
    },
    { name: 'a letter searched in 500 long tickets, painted', unit: 'ms', ours: median(letters) },
    { name: 'the letter that takes longest', unit: 'ms', ours: Math.max(...letters) },
  ];
}
