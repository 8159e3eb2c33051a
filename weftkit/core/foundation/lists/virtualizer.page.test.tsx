/*
 * Checks in a laid-out page that a long list keeps what its reader sees in place while rows grow,
 * shrink, join and go. `show` mounts the list and returns functions that change its rows and
 * others that read the drawn rows back from the DOM. The tests change something, wait for
 * `painted` and compare places, mostly to within a pixel. CHANGES runs in order on one mounted
 * list, so each entry starts from what the one before it left. Two tests use createVirtualizer
 * without the component, on plain elements whose numbers can be worked out by hand.
 */
import { expect, test } from 'vitest';
import {
  createLongList,
  LongList,
  type LongListRow,
  longListRow,
} from '#weftkit/core/foundation/lists/testing/long-list.tsx';
import { createVirtualizer } from '#weftkit/core/foundation/lists/virtualizer.ts';
import { pressKeys, turnWheel } from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find, placeHtml } from '#weftkit/testing/place.ts';

const rowsFrom = (first: number, count: number) =>
  Array.from({ length: count }, (_, at) => longListRow(first + at));

/** After everything of this frame was painted. */
const painted = () =>
  new Promise<void>((done) => {
    // An animation frame's callback runs before layout and paint. A message posted from it arrives
    // as a task of its own, so the promise resolves after that frame's resize observers have had
    // their turn.
    requestAnimationFrame(() => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => done();
      port2.postMessage(undefined);
    });
  });

/**
 * By default the ids run from r1000 to r10999. That leaves room for older rows below 1,000 and
 * newer ones from 11,000 without an id being used twice. An index is 1,000 less than the number in
 * its id.
 */
async function show(count = 10_000, first = 1_000) {
  let rows: readonly LongListRow[] = rowsFrom(first, count);
  const list = createLongList(rows);
  const { container, update, unmount } = mount(<LongList list={list} rows={rows} />);
  const scroller = find(container, '[role=log]');
  const draw = (next: readonly LongListRow[]) => {
    rows = next;
    update(<LongList list={list} rows={rows} />);
  };
  // Only the patched row becomes a new object, so the memoized lines of the others aren't drawn
  // again. An id that no row has, or undefined, changes no row but still draws a new array.
  const change = (id: string | undefined, patch: Partial<LongListRow>) =>
    draw(rows.map((row) => (row.id === id ? { ...row, ...patch } : row)));

  /** The rows on the screen, from the top, with where their text lies. */
  function seen() {
    const view = scroller.getBoundingClientRect();
    return Array.from(scroller.querySelectorAll<HTMLElement>('[data-row]'))
      .map((row) => {
        // The text is measured apart from its row, because a row can grow above its text: its top
        // then moves although the line being read must not.
        const { top, bottom } = row.getBoundingClientRect();
        const text = find(row, 'p').getBoundingClientRect();
        return { id: row.dataset.row, top, bottom, text: text.top, textEnd: text.bottom };
      })
      .filter(({ top, bottom }) => bottom > view.top && top < view.bottom)
      .sort((a, b) => a.top - b.top);
  }
  /** The widest stretch of the view that should show a row and doesn't. */
  function gap() {
    const view = scroller.getBoundingClientRect();
    // The list has 16 pixels of padding at its top, where no row is due. At a scrollTop of 0 all
    // 16 are left out, at 10 only 6, and from 16 on none. The lower end leaves out 16 pixels
    // wherever the list is scrolled to.
    const start = view.top + Math.max(0, 16 - scroller.scrollTop);
    const end = view.bottom - 16;
    let at = start;
    let widest = 0;
    for (const { top, bottom } of seen()) {
      // A row that starts below the end of the last one leaves a hole: after one ending at 50, a
      // row from 60 counts as 10. One from 45 counts as 5 by the check that follows. The first row
      // is spared that check, since it may begin above the view.
      widest = Math.max(widest, top - at);
      // Overlapping rows are no better.
      if (at > start) widest = Math.max(widest, at - top);
      at = bottom;
    }
    // Adds the stretch below the last row. With no rows at all this is the whole view, so a blank
    // list can't pass for one without gaps.
    return Math.max(widest, end - at);
  }
  /** The row that crosses the upper edge or begins there, and others counted from it. */
  function near(steps: number) {
    const first = seen()[0]?.id;
    return rows[rows.findIndex(({ id }) => id === first) + steps]?.id;
  }
  // Rows are first placed by an estimated height and measured once they are drawn, so the first
  // frame can still move them. The second one lets that come to rest.
  await painted();
  await painted();
  return { list, scroller, rows: () => rows, draw, change, seen, gap, near, unmount };
}

type Shown = Awaited<ReturnType<typeof show>>;

/**
 * The order matters: the second entry shrinks the row that the first one made grow, which only
 * works if the edge has stayed at the same row. The rows that join count down from 950 to 900 to
 * 850 and up from 11,000 to 11,050, so that ids, which are the keys, stay unique.
 */
const CHANGES: [name: string, change: (shown: Shown) => void][] = [
  ['a row above grows', ({ change, near }) => change(near(-2), { below: 100 })],
  ['it shrinks again', ({ change, near }) => change(near(-2), { below: 0 })],
  ['a row below grows', ({ change, near }) => change(near(3), { below: 100 })],
  ['the row at the edge grows at its end', ({ change, near }) => change(near(0), { below: 50 })],
  ['it loses its head', ({ change, near }) => change(near(0), { continues: true })],
  ['it grows before its text', ({ change, near }) => change(near(0), { above: 77 })],
  [
    'it is written anew, shorter before its text and longer after it',
    ({ change, near, rows }) => {
      const { text = '' } = rows().find(({ id }) => id === near(0)) ?? {};
      // On a row that had 77 pixels above its text and 50 below, these make 37 and 90. The sum
      // stays at 127, so the row's height alone doesn't tell that its text has moved. The text
      // changes by one character, which keeps its length.
      change(near(0), { above: 37, below: 90, text: text.replace(':', '.') });
    },
  ],
  ['older ones join', ({ draw, rows }) => draw([...rowsFrom(950, 50), ...rows()])],
  ['new ones arrive', ({ draw, rows }) => draw([...rows(), ...rowsFrom(11_000, 50)])],
  [
    'both at once',
    ({ draw, rows }) => draw([...rowsFrom(900, 50), ...rows(), ...rowsFrom(11_050, 50)]),
  ],
  [
    'older ones join while a row in view grows',
    ({ draw, rows, near }) => {
      const id = near(1);
      const grown = rows().map((row) => (row.id === id ? { ...row, below: 60 } : row));
      draw([...rowsFrom(850, 50), ...grown]);
    },
  ],
  ['rows near the view go', without((at) => (at > -9 && at < 0) || (at > 0 && at < 9))],
  ['most of what is above goes', without((at) => at < -40)],
  ['all that is below goes', without((at) => at > 20)],
];

/** Rows are counted from the one at the upper edge. */
function without(goes: (at: number) => boolean) {
  return ({ draw, rows, near }: Shown) => {
    // The edge is looked up before anything is drawn, as near(0) would name another row
    // afterwards. `at` is 0 for that row, negative above it and positive below it. In the first
    // use, rows -8 to -1 and 1 to 8 go and the edge row stays.
    const edge = rows().findIndex(({ id }) => id === near(0));
    draw(rows().filter((_row, index) => !goes(index - edge)));
  };
}

test('keeps the line being read in its place, whatever changes around it', async () => {
  const shown = await show();
  const { scroller, list, seen, gap } = shown;
  // Far from both ends, so that rows can change and go on either side without the scroll running
  // into a limit.
  scroller.scrollTop = 300_000;
  await painted();
  await painted();
  expect(list.log.get()).toMatchObject({ following: false, atBottom: false });

  for (const [name, change] of CHANGES) {
    const view = scroller.getBoundingClientRect();
    // The first row whose text still reaches into the view. A row of which only the lower margin
    // shows is passed over, since nobody is reading it.
    const read = seen().find(({ textEnd }) => textEnd > view.top);
    change(shown);
    // Each of the four frames is checked, so a jump that is put right one frame later fails too.
    for (let frame = 0; frame < 4; frame++) {
      await painted();
      const now = seen().find(({ id }) => id === read?.id);
      // A row that is gone counts as being at 1e9, which makes the difference huge instead of
      // letting a missing row pass.
      expect(Math.abs((now?.text ?? 1e9) - (read?.text ?? 0)), name).toBeLessThanOrEqual(1);
      expect(gap(), name).toBeLessThanOrEqual(1);
    }
  }
  expect(list.log.get()).toMatchObject({ following: false, unseen: true });
});

test('keeps the first text in view, where only the margin of the row above still shows', async () => {
  const { scroller, seen, change, near } = await show();
  scroller.scrollTop = 300_000;
  await painted();
  const above = near(0);
  change(above, { below: 100 });
  await painted();
  // Scrolls to 30 pixels past the end of the upper row's text. If that text ends 40 pixels below
  // the edge, this moves by 70, and of the 100 pixels added below the text about 70 still show.
  scroller.scrollTop += (seen()[0]?.textEnd ?? 0) - scroller.getBoundingClientRect().top + 30;
  await painted();
  const [edge, read] = seen();
  expect(edge?.id).toBe(above);
  // The margin first grows from 100 to 160 and then goes altogether. The row below has to hold its
  // place both times, although the row that changes is itself partly in view.
  for (const below of [160, 0]) {
    change(above, { below });
    await painted();
    const now = seen().find(({ id }) => id === read?.id);
    expect(Math.abs((now?.text ?? 1e9) - (read?.text ?? 0))).toBeLessThanOrEqual(1);
  }
});

test('stays right above its end when a row far above goes', async () => {
  const { scroller, seen, draw, rows } = await show(100);
  // 30 pixels is more than the threshold of 4 that the list gives its log, yet near enough to the
  // end that a list still following would visibly jump there.
  scroller.scrollTop -= 30;
  await painted();
  await painted();
  const before = seen();
  draw(rows().filter((_row, index) => index !== 10));
  await painted();
  // Compares the exact numbers without a pixel of tolerance, since the row that went is far
  // outside the view.
  expect(seen()).toEqual(before);
});

test('moves by nothing but the scroll while somebody scrolls up and rows change', async () => {
  const { scroller, seen, gap, change, near, draw, rows } = await show();
  scroller.scrollTop = 200_000;
  await painted();
  scroller.focus();

  for (let step = 0; step < 60; step++) {
    const read = seen()[2];
    // Every third step changes one of the four rows above the edge: steps 0, 3, 6 and 9 take rows
    // -1, -4, -3 and -2. The margin is twice the step, so a row that comes up again gets another
    // height.
    if (step % 3 === 0) change(near(-1 - (step % 4)), { below: step * 2 });
    // In steps 5, 15 and so on up to 55, one older row joins, from r895 down to r845.
    if (step % 10 === 5) draw([...rowsFrom(900 - step, 1), ...rows()]);
    // Looked up before any frame is awaited: the change itself must already leave the row in
    // place, and not a later correction.
    const middle = seen().find(({ id }) => id === read?.id);
    expect(Math.abs((middle?.text ?? 1e9) - (read?.text ?? 0))).toBeLessThanOrEqual(1);
    scroller.scrollTop -= 60;
    await painted();
    const now = seen().find(({ id }) => id === read?.id);
    // Scrolling up by 60 moves the text down by 60, and anything beyond a pixel of that comes from
    // the list. A row that has left the view at the bottom is not compared.
    if (now) expect(Math.abs(now.text - (read?.text ?? 0) - 60)).toBeLessThanOrEqual(1);
    expect(gap()).toBeLessThanOrEqual(1);
  }
});

test('takes nothing back of a scroll that it has yet to hear of', async () => {
  const virtualizer = createVirtualizer({ count: () => 100, estimate: () => 50 });
  const root = placeHtml(
    '<div style="height:500px;overflow:auto"><div style="height:6000px"><p style="height:50px;margin:0"></p></div></div>',
  );
  const scroller = find(root, 'div');
  const row = find(scroller, 'p');
  const disconnect = virtualizer.connect(scroller);
  // The one paragraph acts as row 10. Its height is what counts, and not where it lies in the
  // document.
  virtualizer.measure(10, row);
  virtualizer.scrollToIndex(20, { align: 'start' });
  await painted();
  // Sizes are told later in this frame, the scroll only in the next one.
  await new Promise(requestAnimationFrame);
  scroller.scrollTop += 100;
  row.style.height = '90px';
  await painted();
  // Row 20 starts at 20 * 50 = 1,000. The scroll adds 100, and row 10 above the view grows from 50
  // to 90 and adds 40. Had the scroll been taken back, this would be 1,040.
  expect(scroller.scrollTop).toBe(1_140);
  disconnect();
});

test('follows its end until its reader turns away, and again when they are back', async () => {
  const { scroller, list, rows, draw, change, seen, gap, near } = await show();
  const rest = () => scroller.scrollHeight - scroller.clientHeight - scroller.scrollTop;
  expect(rest()).toBeLessThanOrEqual(1);

  // These are functions because each needs the rows that the one before it left. They grow and
  // shorten the list at both ends, until only 40 rows remain.
  const changes = [
    () => draw([...rows(), longListRow(11_000)]),
    () => change(near(1), { below: 200 }),
    () => draw([...rowsFrom(950, 50), ...rows()]),
    () => change(rows().at(-1)?.id, { below: 90 }),
    () => draw(rows().slice(0, -30)),
    () => draw(rows().slice(-40)),
  ];
  for (const act of changes) {
    act();
    for (let frame = 0; frame < 3; frame++) {
      await painted();
      expect(rest()).toBeLessThanOrEqual(1);
      expect(gap()).toBeLessThanOrEqual(1);
    }
  }

  await turnWheel(scroller, { y: -300 });
  // A wheel's scroll may take several frames, hence the poll. 250 of the 300 pixels are enough to
  // show that the reader has left the end.
  await expect.poll(rest).toBeGreaterThan(250);
  expect(list.log.get().following).toBe(false);
  const last = seen().at(-1)?.id;
  draw([...rows(), ...rowsFrom(11_001, 3)]);
  await painted();
  // Three new rows must not move a reader who turned away; they only set `unseen`.
  expect(seen().at(-1)?.id).toBe(last);
  expect(list.log.get().unseen).toBe(true);

  // The key scrolls the list only if the list has the focus.
  scroller.focus();
  await pressKeys('End');
  await expect
    .poll(() => list.log.get())
    .toEqual({ following: true, atBottom: true, unseen: false });
});

// 1e9 is far beyond the content, so the browser stops at the end. One run therefore hides a list
// in its middle and the other one at its end.
test.each([300_000, 1e9])('is where it was after it was hidden, scrolled to %d', async (top) => {
  const { scroller, seen, gap, list } = await show();
  scroller.scrollTop = top;
  await painted();
  await painted();
  const before = seen();
  const { following } = list.log.get();
  const place = scroller.parentElement;
  // Hides the parent from outside of React, so no draw tells the list that it has lost its size or
  // got it back.
  if (place) place.style.display = 'none';
  await painted();
  await painted();
  if (place) place.style.display = '';
  for (let frame = 0; frame < 3; frame++) {
    await painted();
    expect(gap()).toBeLessThanOrEqual(1);
    // Places are rounded, so that a fraction of a pixel doesn't count as a move, while a changed
    // set of rows does.
    expect(seen().map(({ id, text }) => `${id} ${Math.round(text)}`)).toEqual(
      before.map(({ id, text }) => `${id} ${Math.round(text)}`),
    );
  }
  expect(list.log.get().following).toBe(following);
});

test('keeps to its end and to the row being read while it is hidden or gets narrow', async () => {
  const { scroller, seen, gap, list, draw, rows, near } = await show();
  scroller.style.display = 'none';
  await painted();
  // These rows arrive while nothing has a size. The last of them, r11002, must be the one in view
  // once the list shows again.
  draw([...rows(), ...rowsFrom(11_000, 3)]);
  await painted();
  scroller.style.display = '';
  await painted();
  await painted();
  expect([seen().at(-1)?.id, gap() <= 1]).toEqual(['r11002', true]);

  // Lets go of the end first, so that the scroll after it is that of a reader in the middle.
  list.log.release();
  scroller.scrollTop = 300_000;
  await painted();
  await painted();
  const read = near(0);
  // Each width breaks the lines anew and changes the heights of rows above the view as well. Only
  // the row at the edge is compared, since its lines can't keep their exact places.
  for (const width of [400, 900, 640]) {
    scroller.style.width = `${width}px`;
    await painted();
    await painted();
    expect([near(0), gap() <= 1]).toEqual([read, true]);
  }
});

test('stays with its reader when older rows join below what tells that they are loading', async () => {
  const { scroller, seen, gap, draw, rows, near } = await show();
  scroller.scrollTop = 0;
  await painted();
  await painted();
  const read = near(1);
  const place = () => seen().find(({ id }) => id === read)?.text;
  const before = place();
  const [loading, ...others] = rows();
  // The first row stays the first and the 50 older ones go in right after it, so comparing only
  // the start of the list would miss them. The row being read moves from index 1 to 51.
  if (loading) draw([loading, ...rowsFrom(900, 50), ...others]);
  for (let frame = 0; frame < 3; frame++) {
    await painted();
    expect([place(), gap() <= 1]).toEqual([before, true]);
  }
});

test('lands a jump in the middle, also the second time', async () => {
  const { scroller, list, gap } = await show();
  const jump = async () => {
    list.log.release();
    // The rows around the target get their real heights only once they are drawn, so the jump is
    // repeated over six frames to come closer with each measurement.
    for (let frame = 0; frame < 6; frame++) {
      list.virtualizer.scrollToIndex(5_000, { align: 'center' });
      await painted();
    }
    const view = scroller.getBoundingClientRect();
    // Index 5,000 is r6000, because the rows start at r1000. The result is the distance between
    // the middles of row and view, negative when the row lies too high.
    const row = find(scroller, '[data-row=r6000]').getBoundingClientRect();
    return row.top + row.height / 2 - view.top - view.height / 2;
  };
  expect(Math.abs(await jump())).toBeLessThan(20);
  list.log.scrollToBottom();
  await painted();
  expect(Math.abs(await jump())).toBeLessThan(20);
  expect(gap()).toBeLessThanOrEqual(1);
});

test('shows what the browser finds in a row that is not drawn', async () => {
  const { scroller } = await show(2_000);
  await expect.poll(() => scroller.querySelector('[data-findable-layer]')).toBeTruthy();
  // Takes the innermost element that holds the text. The space before the number comes from the
  // name that precedes the text in the findable copy.
  const copy = Array.from(scroller.querySelectorAll('[data-findable-layer] [hidden]')).find(
    (element) => !element.childElementCount && element.textContent?.includes(' 1500: '),
  );
  copy?.setAttribute('id', 'found-text');
  // Going to a fragment makes the browser reveal hidden text as a search in the page would, and a
  // test can do it by itself.
  location.hash = '#found-text';

  await expect.poll(() => scroller.querySelector('[data-found]')?.textContent).toContain('1500: ');
  const view = scroller.getBoundingClientRect();
  const row = find(scroller, '[data-found]').getBoundingClientRect();
  // A jump to a fragment puts it at the upper edge, a search into the middle.
  expect(row.top).toBeGreaterThan(view.top - 1);
  expect(row.bottom).toBeLessThan(view.bottom);
  // Takes the fragment out of the address without navigating, so that it doesn't reach the tests
  // after this one.
  history.replaceState(null, '', location.pathname + location.search);
});

test('leaves nothing behind', async () => {
  const left = countLeftovers();
  for (let round = 0; round < 3; round++) (await show(300)).unmount();
  await painted();
  expect(left()).toEqual({ listeners: 0, observers: 0 });
});

test('tells which rows to draw, and asks for more once for each count', async () => {
  let count = 100;
  let asked = 0;
  const sizes = new Map<string, number>();
  const virtualizer = createVirtualizer({
    count: () => count,
    estimate: (index) => sizes.get(String(index)) ?? 50,
    onEnd: () => asked++,
  });
  const root = placeHtml('<div style="height:500px;overflow:auto"><div></div></div>');
  const scroller = find(root, 'div');
  const room = find(scroller, 'div');
  // No component sizes the content here, so this must run after each change of count, or the
  // scroller couldn't get to the new rows.
  const makeRoom = () => {
    room.style.height = `${virtualizer.size()}px`;
  };
  makeRoom();
  const disconnect = virtualizer.connect(scroller);
  const shown = () => {
    const items = virtualizer.items();
    return [items[0]?.index, items.at(-1)?.index];
  };
  // Rows 0 to 9 fill the 500 pixels at 50 each; those up to 13 are drawn beyond the lower edge.
  expect(shown()).toEqual([0, 13]);
  // The same array has to come back while nothing changed, because useSyncExternalStore would
  // otherwise take each read for a change and draw without end.
  expect(virtualizer.items()).toBe(virtualizer.items());

  virtualizer.scrollToIndex(5);
  expect(scroller.scrollTop).toBe(0);
  virtualizer.scrollToIndex(20);
  // Row 5 was in view, so nothing moved. Row 20 ends at 21 * 50 = 1,050 and is brought just to the
  // lower edge, at 550. Row 3 lies above that view and goes to the upper edge, at 150.
  expect(scroller.scrollTop).toBe(21 * 50 - 500);
  virtualizer.scrollToIndex(3);
  expect(scroller.scrollTop).toBe(150);
  expect(asked).toBe(0);

  // Three jumps near the end of the same 100 rows ask only once. The resolved promise gives a
  // pending request its turn before the count is read.
  for (const place of [85, 99, 90]) virtualizer.scrollToIndex(place);
  await Promise.resolve();
  expect(asked).toBe(1);
  // A new count allows another request. Refreshing makes the virtualizer read it, and the room has
  // to grow to 6,000 pixels before row 119 can be reached.
  count = 120;
  virtualizer.refresh();
  makeRoom();
  virtualizer.scrollToIndex(119);
  await Promise.resolve();
  expect(asked).toBe(2);

  count = 0;
  virtualizer.refresh();
  expect([virtualizer.items(), virtualizer.size()]).toEqual([[], 0]);
  disconnect();
});
