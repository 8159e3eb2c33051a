/*
 * Measures how steadily the browser draws while a list of 10,000 rows is scrolled, stands beside a
 * dragged column edge, or gets more rows. Scrolling and dragging do one step in each frame through
 * `onTime`, which gives the share of frames that came in time, and both run again over plain text
 * for comparison. Joining rows instead counts the frames until the next one arrives. The scenes
 * are opened, measured and removed one after another, so that no two of them compete for the same
 * frames.
 */
import type { ReactNode } from 'react';
import type { Figure } from '#bench/figure.ts';
import { firePointer, nextFrame, onTime, placeLive, usualFrame } from '#bench/frames.ts';
import { Resizable, ResizableHandle, ResizablePanel } from '#weftkit/bindings/resizable.tsx';
import {
  createLongList,
  LongList,
  LongListLine,
  type LongListRow,
  longListRow,
} from '#weftkit/core/foundation/lists/testing/long-list.tsx';

const ROWS = 10_000;
/**
 * Scrolling turns round at frame 120, so steps of 60 px travel 7,200 px down and steps of 900 px
 * travel 108,000 px, unless the end of the scroller stops them.
 */
const FRAMES = 240;

/** Down for half of the frames and up again, from the middle. */
async function scrollThrough(scroller: Element, by: number) {
  scroller.scrollTop = scroller.scrollHeight / 3;
  await nextFrame();
  return onTime(FRAMES, (frame) => {
    // Adds to the position as it stands now, so a shift that happened between two frames is kept
    // and not overwritten.
    scroller.scrollTop += frame < FRAMES / 2 ? by : -by;
  });
}

/** A page of text without any rows to draw, as tall as the browser lets it scroll smoothly. */
async function scrollPlain(by: number) {
  const { container, draw, remove } = placeLive();
  draw(
    <div style={{ height: 600, width: 640, overflowY: 'auto' }}>
      {Array.from({ length: 1_500 }, (_, index) => {
        const row = longListRow(index);
        return <LongListLine key={row.id} row={row} />;
      })}
    </div>,
  );
  const result = await scrollThrough(container.firstElementChild ?? container, by);
  remove();
  return result;
}

async function openList() {
  // Numbers run from 100 to 10,099, which leaves those below 100 free for rows that join in front
  // later.
  let rows: readonly LongListRow[] = Array.from({ length: ROWS }, (_, index) =>
    longListRow(index + 100),
  );
  const list = createLongList(rows);
  const { container, draw, remove } = placeLive();
  // Remembers the rows it draws, so that `rows()` gives the latest ones, and passes the same
  // `list` on each draw.
  const show = (next: readonly LongListRow[]) => {
    rows = next;
    draw(<LongList list={list} rows={rows} />);
  };
  show(rows);
  const scroller = container.firstElementChild ?? container;
  // The list counts as open once this layer is in the page. Measuring earlier would mix its start
  // into the result.
  while (!scroller.querySelector('[data-findable-layer]')) await nextFrame();
  await nextFrame();
  return { scroller, rows: () => rows, show, remove };
}

/** One row in ten grows or shrinks while it is drawn. */
function changeSomeRow(scroller: Element, frame: number) {
  const drawn = scroller.querySelectorAll<HTMLElement>('[data-row$="3"] p');
  // With nothing drawn, `Math.max` keeps the remainder from being NaN, and the index 0 finds no
  // row, so nothing happens.
  const text = drawn[frame % Math.max(1, drawn.length)];
  if (text) text.style.paddingBottom = text.style.paddingBottom ? '' : '24px';
}

async function scrollList(by: number) {
  const { scroller, remove } = await openList();
  // The clock picks the row here: at 1,250 ms with three candidates, 1,250 % 3 takes the one at
  // index 2. The timer runs beside the scrolling and has to be cleared before the list is removed.
  const timer = setInterval(() => changeSomeRow(scroller, Math.round(performance.now())), 50);
  const result = await scrollThrough(scroller, by);
  clearInterval(timer);
  remove();
  return result;
}

/** Drags the edge of a column to and fro beside the list, or beside a page of text. */
async function dragEdge(beside: ReactNode) {
  const { container, draw, remove } = placeLive();
  draw(
    <div style={{ width: 1000, height: 600 }}>
      <Resizable>
        <ResizablePanel defaultSize={30} />
        <ResizableHandle style={{ width: 1 }} />
        <ResizablePanel>{beside}</ResizablePanel>
      </Resizable>
    </div>,
  );
  const handle = container.querySelector('[role=separator]');
  // Waits until the handle exists and carries a value, which also tells the compiler that it isn't
  // null below. A value of "0" is a string that isn't empty, so it ends the wait too.
  while (!handle?.ariaValueNow) await nextFrame();
  const { left = 0 } = handle.getBoundingClientRect();
  // Swings up to 120 px to either side of where the edge stood at first. Frame 0 is the edge
  // itself, frame 31 is almost 120 px to its right, and a full swing takes about 126 frames.
  const at = (frame: number) => ({ x: left + 120 * Math.sin(frame / 20), y: 300 });
  firePointer(handle, 'pointerdown', at(0));
  const result = await onTime(FRAMES, (frame) => firePointer(handle, 'pointermove', at(frame)));
  firePointer(handle, 'pointerup', at(0));
  remove();
  return result;
}

async function dragBesideList() {
  const rows = Array.from({ length: ROWS }, (_, index) => longListRow(index));
  return dragEdge(<LongList list={createLongList(rows)} rows={rows} width="100%" />);
}

const dragBesideText = () =>
  dragEdge(
    <div style={{ height: 600, overflow: 'hidden' }}>
      {Array.from({ length: 20 }, (_, index) => {
        const row = longListRow(index);
        return <LongListLine key={row.id} row={row} />;
      })}
    </div>,
  );

/** The frames that pass until the page is drawn again after more rows joined. */
async function join(add: (rows: readonly LongListRow[]) => readonly LongListRow[]) {
  const { scroller, rows, show, remove } = await openList();
  // A third of the way down, rows added at either end land outside the view.
  scroller.scrollTop = scroller.scrollHeight / 3;
  const usual = await usualFrame();
  const before = await nextFrame();
  show(add(rows()));
  const after = await nextFrame();
  remove();
  // 1 is the least to expect: the rows showed with the very next frame. With frames 16.7 ms apart,
  // a wait of 50 ms gives 3.
  return Math.round((after - before) / usual);
}

/** Whether 10,000 rows scroll like a page of text. */
export default async function longList(): Promise<Figure[]> {
  const figures: Figure[] = [];
  for (const by of [60, 900]) {
    figures.push({
      name: `frames of 100 on time, 10,000 rows scrolled by ${by} px each`,
      unit: 'count',
      ours: await scrollList(by),
      bare: await scrollPlain(by),
    });
  }
  figures.push({
    name: 'frames of 100 on time, the edge of a column dragged beside it',
    unit: 'count',
    ours: await dragBesideList(),
    bare: await dragBesideText(),
  });
  // `few(50, 50)` gives the numbers 50 to 99 and `few(ROWS + 100, 1)` gives 10,100, so neither
  // repeats a row of `openList`.
  const few = (first: number, count: number) =>
    Array.from({ length: count }, (_, at) => longListRow(first + at));
  figures.push(
    {
      name: 'frames until one more row at the end shows',
      unit: 'count',
      ours: await join((rows) => [...rows, ...few(ROWS + 100, 1)]),
    },
    {
      name: 'frames until fifty more in front show',
      unit: 'count',
      ours: await join((rows) => [...few(50, 50), ...rows]),
    },
  );
  return figures;
}
