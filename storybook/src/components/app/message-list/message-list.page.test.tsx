/*
 * Runs one set of tests in a real page against both message lists, since they take the same props.
 * `open` mounts a list in a frame 500 pixels high and gives back probes for its rows and its
 * distance from the end, with `change` to draw it again with other props. The row heights are
 * computed from their numbers, so places can be compared to the pixel. Most checks wait for
 * painted frames or poll, because rows are measured and scrolled only after a drawing.
 */
import '#storybook/src/styles.css';
import { describe, expect, test } from 'vitest';
import type { MessageListProps } from '#storybook/src/components/app/message-list/list-rows.ts';
import { MessageList } from '#storybook/src/components/app/message-list/message-list.tsx';
import { MessageListFindable } from '#storybook/src/components/app/message-list/message-list-findable.tsx';
import { hold, hover, press, pressKeys, turnWheel } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { holdTime } from '#weftkit/testing/time.ts';

/** What tells of older rows, then `from` to `to`, each of its own height. Only the first has a header. */
function rowsOf(from: number, to: number, grown = -1) {
  // Heights go from 30 to 99 without the extras. As the first row, r100 gets 30 + 3700 % 70 + 35 =
  // 125, and loses the 35 once older rows come above it; `grown` makes one row 100 higher.
  const height = (n: number) =>
    30 + ((n * 37) % 70) + (n === from ? 35 : 0) + (n === grown ? 100 : 0);
  const numberOf = (index: number) => from + index - 1;
  // Index 0 is the line on top, so 100 to 199 makes 101 rows, with r100 at index 1. From 100 to 99
  // leaves that line alone.
  return {
    count: to - from + 2,
    key: (index: number) => (index ? `r${numberOf(index)}` : '~top'),
    text: (index: number) => (index ? `Row ${numberOf(index)}` : ''),
    draw: (index: number) =>
      index ? (
        <div style={{ height: height(numberOf(index)) }}>
          <button type="button">Row {numberOf(index)}</button>
        </div>
      ) : (
        <div style={{ height: 40 }} />
      ),
  };
}

/** With a line in front of the sixtieth row, which tells that new ones begin there. */
function withNewLine(rows: MessageListProps['rows']): MessageListProps['rows'] {
  // With rows from 0 on, r58 stays at index 59, the line takes 60, and r59 moves from 60 to 61.
  // Keys go along with their rows, though each later index is one higher.
  const before = (index: number) => (index < 60 ? index : index - 1);
  return {
    count: rows.count + 1,
    key: (index) => (index === 60 ? '~new' : rows.key(before(index))),
    text: (index) => (index === 60 ? '' : rows.text(before(index))),
    draw: (index) =>
      index === 60 ? <div style={{ height: 34 }}>New</div> : rows.draw(before(index)),
  };
}

describe.each([
  { name: 'the findable list', List: MessageListFindable },
  { name: 'the plain list', List: MessageList },
])('$name', ({ List }) => {
  function open(from = 100, to = 199) {
    let props: MessageListProps = {
      rows: rowsOf(from, to),
      head: `${from}`,
      reset: 'c',
      toEnd: 0,
    };
    let presses = 0;
    // The props are spread last, so that a test can take `onPresent` away by changing it to
    // undefined.
    const draw = () => (
      <div style={{ display: 'flex', height: 500, '--composer-h': '40px' } as object}>
        <List onPresent={() => presses++} {...props} />
      </div>
    );
    const { container, update } = mount(draw());
    const log = find(container, '[role=log]');
    // Gives null for a row that isn't mounted, which is how the tests tell what is drawn.
    const row = (n: number) => container.querySelector(`[data-row=r${n}]`);
    return {
      container,
      log,
      row,
      presses: () => presses,
      /** The composer over the end gets higher or lower. */
      compose: (height: number) =>
        find(container, 'div').style.setProperty('--composer-h', `${height}px`),
      // Changes add up: a `target`, `keep` or `toEnd` that was given once stays for the later
      // drawings, too.
      change(next: Partial<MessageListProps>) {
        props = { ...props, ...next };
        update(draw());
      },
      /** How far the log is from its end. */
      left: () => log.scrollHeight - log.clientHeight - log.scrollTop,
      // NaN for a row that isn't mounted fails each comparison, so a row that vanishes can't pass
      // as one that stood still.
      topOf: (n: number) => row(n)?.getBoundingClientRect().top ?? Number.NaN,
    };
  }

  type Opened = ReturnType<typeof open>;

  test('begins at its end, and follows it while the reader is there', async () => {
    const { left, change, row, compose } = open();
    // While r199 isn't mounted this is null, not 0, so the poll waits for both the row and the
    // end.
    await expect.poll(() => row(199) && Math.round(left())).toBe(0);
    // The space below the last row grows by 160 pixels, without any change of the rows.
    compose(200);
    await painted();
    expect(Math.round(left())).toBe(0);
    change({ rows: rowsOf(100, 200) });
    await expect.poll(() => row(200) && Math.round(left())).toBe(0);
    // The same rows again, but the last one is 100 pixels higher: growth has to be followed like a
    // new row.
    change({ rows: rowsOf(100, 200, 200) });
    await expect.poll(() => Math.round(left())).toBe(0);
  });

  test('tells its reader at the end, and nobody who reads back, that it got long', async () => {
    // That makes 2,501 rows, more than `LONG_ROWS`, so only the reader's place decides whether
    // `onLong` is called.
    const { log, row, left, change } = open(1, 2_500);
    await expect.poll(() => row(2_500) && Math.round(left())).toBe(0);
    await turnWheel(log, { y: -500 });
    let told = 0;
    change({ onLong: () => told++ });
    await painted();
    expect(told).toBe(0);
    // New rows come along with `toEnd`, because the effect that calls `onLong` runs again for
    // other rows, not for another `toEnd`.
    change({ toEnd: 1, rows: rowsOf(1, 2_501) });
    await expect.poll(() => told).toBe(1);
  });

  test('begins at its end also where its rows come later', async () => {
    // Only the line on top is there at first. The head stays '100' as the rows arrive, so they
    // don't count as older ones.
    const { left, change, row } = open(100, 99);
    await painted();
    change({ rows: rowsOf(100, 111), head: '100' });
    await expect.poll(() => row(111)).not.toBeNull();
    for (let frame = 0; frame < 12; frame++) await painted();
    expect(Math.round(left())).toBe(0);
  });

  // A hundred rows are roughly 6,500 pixels high, so the second turn is stopped by the top, while
  // the first ends between the two ends.
  test.each([
    { where: 'on the way', by: -1_500 },
    { where: 'at the very top', by: -20_000 },
  ])('leaves the reader where they are, $where, whatever comes', async ({ by }) => {
    const { log, row, topOf, change, left, container, compose } = open();
    await expect.poll(() => row(199) && Math.round(left())).toBe(0);
    await turnWheel(log, { y: by });
    await expect.poll(() => left()).toBeGreaterThan(1_000);
    await expect.poll(() => settled(log)).toBe(true);
    const edge = log.getBoundingClientRect().top;
    // Finds the first row that begins more than `y` pixels below the upper edge of the log, and
    // gives its number. The line on top would give NaN.
    const rowAt = (y: number) => {
      const rows = [...container.querySelectorAll('[data-row]')];
      const there = rows.find((each) => each.getBoundingClientRect().top > edge + y);
      return Number(there?.getAttribute('data-row')?.slice(1));
    };
    // At the very top, 16 of padding, 40 for the line and 125 for r100 let r101 begin at 181, so
    // r101 is read. Its place must hold although r100 above it loses its header.
    const read = rowAt(100);
    const before = topOf(read);
    // The rows come in the middle of a frame: they are measured before the scroller tells of its move.
    await nextFrame();

    // The changes build on each other and are all held against the first place, so small shifts
    // can't add up unseen. `rowAt(0) - 2` is worked out when its turn comes, and names a row
    // wholly above the view, which then grows by 100.
    for (const happen of [
      () => change({ rows: rowsOf(50, 200), head: '50' }),
      () => change({ rows: rowsOf(50, 200, rowAt(0) - 2) }),
      () => compose(200),
      () => change({ rows: rowsOf(50, 201) }),
      () => change({ rows: rowsOf(0, 202), head: '0' }),
      () => change({ rows: withNewLine(rowsOf(0, 202)) }),
    ]) {
      happen();
      // Each frame is checked, not just the last one: a jump that is put right a frame later would
      // still be seen by the reader.
      for (let frame = 0; frame < 12; frame++) {
        await painted();
        expect(Math.abs(topOf(read) - before), `frame ${frame}`).toBeLessThanOrEqual(1);
      }
    }
    expect(left()).toBeGreaterThan(1_000);
  });

  test('jumps to a row that was never drawn, again when asked again, and back to the end', async () => {
    const { log, topOf, row, change, left, presses } = open(0, 4_999);
    await expect.poll(() => row(4_999)).not.toBeNull();
    // 999 stands for a row that isn't mounted, far beyond the 40 pixels that are allowed.
    const offMiddle = (n: number) => {
      const box = log.getBoundingClientRect();
      const rowBox = row(n)?.getBoundingClientRect();
      return rowBox ? Math.abs(rowBox.top + rowBox.height / 2 - (box.top + box.height / 2)) : 999;
    };
    // Rows begin at 0 here, so index 2,501 is r2500. The second jump has the same index and
    // differs only in `n`.
    change({ target: { index: 2_501, n: 1 } });
    await expect.poll(() => offMiddle(2_500)).toBeLessThan(40);
    await turnWheel(log, { y: 400 });
    change({ target: { index: 2_501, n: 2 } });
    await expect.poll(() => offMiddle(2_500)).toBeLessThan(40);
    expect(topOf(2_500)).toBeGreaterThan(0);

    const button = [...document.querySelectorAll('button')].find(
      ({ textContent }) => textContent === 'Jump to present',
    ) as HTMLButtonElement;
    // The button hides once the log is at its end, so the focus has to move to the log instead of
    // staying on a button that can't be reached.
    button.focus();
    await pressKeys('Enter');
    await expect.poll(() => row(4_999) && Math.round(left())).toBe(0);
    expect(document.activeElement).toBe(log);
    expect(presses()).toBe(1);
    expect(button.tabIndex).toBe(-1);

    // Whoever thinks better of a jump at once isn't taken along by it.
    change({ target: { index: 200, n: 3 } });
    // Following the end again makes the jump stop at its next step. Thirty frames are well beyond
    // the six that a jump takes, so one that went on would show.
    change({ toEnd: 1 });
    for (let frame = 0; frame < 30; frame++) await painted();
    expect(row(4_999) && Math.round(left())).toBe(0);
  });

  test('follows the end that a jump has led to', async () => {
    const { row, change, left } = open();
    await expect.poll(() => row(199)).not.toBeNull();
    // Index 100 is r199, the last row, which can't reach the middle. The jump therefore ends at
    // the bottom, and without `onPresent` that end counts as the present, so r200 is followed.
    change({ target: { index: 100, n: 1 }, onPresent: undefined });
    for (let frame = 0; frame < 12; frame++) await painted();
    change({ rows: rowsOf(100, 200) });
    await expect.poll(() => row(200) && Math.round(left())).toBe(0);
  });

  test('brings a row to the middle once there is enough above it', async () => {
    const { log, row, change } = open();
    await expect.poll(() => row(199)).not.toBeNull();
    const jumpTo = (from: number) => {
      const rows = rowsOf(from, 199);
      const keys = Array.from({ length: rows.count }, (_, index) => rows.key(index));
      // r100 is at index 1 first, then at 51. `n` stays 1, so the second move comes from the
      // changed head and not from a new jump.
      change({ rows, head: `${from}`, target: { index: keys.indexOf('r100'), n: 1 } });
    };
    jumpTo(100);
    await expect.poll(() => row(100)).not.toBeNull();
    // Lets the six frames of the jump run out, so that the move after the next change can't be a
    // leftover of them.
    for (let frame = 0; frame < 10; frame++) await new Promise(requestAnimationFrame);
    expect(log.scrollTop).toBe(0);
    jumpTo(50);
    const offMiddle = () => {
      const [box, rowBox] = [log, row(100)].map((each) => each?.getBoundingClientRect());
      return box && rowBox ? rowBox.top + rowBox.height / 2 - box.top - box.height / 2 : 999;
    };
    await expect.poll(() => Math.abs(offMiddle())).toBeLessThan(40);
  });

  const nothing = () => {};
  // `act` happens while the popup is open, and `during` is where the log should be then; without
  // it the log still has to be away from its end. `after` is where it should be once the popup has
  // closed and another row has come.
  test.each([
    { name: 'follows again afterwards', act: nothing, after: 'end' },
    {
      name: 'leaves them where they scrolled meanwhile',
      act: ({ log }: Opened) => turnWheel(log, { y: 60 }),
      after: 'still',
    },
    {
      name: 'goes to the end at once after their own send',
      act: ({ change }: Opened) => change({ toEnd: 1 }),
      during: 'end',
      after: 'end',
    },
    {
      name: 'follows again when the row has gone with its popup',
      act: ({ change }: Opened) => change({ rows: rowsOf(100, 196) }),
      during: 'end',
      after: 'end',
    },
  ])('stands still for whoever has a popup open at a row, and $name', async (asked) => {
    const opened = open();
    const { log, row, change, left, topOf, container } = opened;
    await expect.poll(() => row(199) && Math.round(left())).toBe(0);
    // The frame draws its own button after the rows, so the last one is "Jump to present".
    const present = [...container.querySelectorAll('button')].at(-1);
    const trigger = find(row(197) as HTMLElement, 'button');
    // No menu is mounted. These attributes alone mark the popup as open, and changing them is what
    // tells the list.
    trigger.ariaHasPopup = 'menu';
    trigger.ariaExpanded = 'true';
    await painted();
    // The log is paused now, but nothing has come yet, so there is nothing to jump to.
    expect(present?.tabIndex).toBe(-1);

    const before = topOf(197);
    // First a row comes below, then r189 grows above the open one, and then r196 right above it
    // grows while r189 shrinks back. None of that may move r197.
    for (const [last, grown] of [[200], [201, 189], [220, 196]] as const) {
      change({ rows: rowsOf(100, last, grown) });
      for (let frame = 0; frame < 6; frame++) {
        await painted();
        expect(Math.abs(topOf(197) - before), `frame ${frame}`).toBeLessThanOrEqual(1);
      }
    }
    expect(present?.tabIndex).toBe(0);

    await asked.act(opened);
    await expect.poll(() => settled(log)).toBe(true);
    if (asked.during) expect(Math.round(left())).toBe(0);
    else expect(left()).toBeGreaterThan(500);
    // Where r197 was removed, this reaches only an element outside the page, and the log had to go
    // on without it.
    trigger.ariaExpanded = 'false';
    await painted();
    change({ rows: rowsOf(100, 221) });
    await expect.poll(() => settled(log)).toBe(true);
    if (asked.after === 'end') expect(Math.round(left())).toBe(0);
    else expect(left()).toBeGreaterThan(500);
    expect(present?.tabIndex).toBe(asked.after === 'end' ? -1 : 0);
  });

  test.each([
    {
      name: 'presses on it, as to select its text',
      async begin(button: HTMLElement) {
        // The row's content is pressed rather than the button in it, and stays pressed until the
        // test ends it.
        const { release } = await hold(button.parentElement as HTMLElement);
        return release;
      },
    },
    {
      name: 'has just come to something to press',
      async begin(button: HTMLElement) {
        // The held clock keeps the 1,500 milliseconds of aiming from running out during the
        // checks; the end lets just that time pass.
        const { wait } = holdTime();
        await hover(button);
        return () => wait(1_500);
      },
    },
    {
      name: 'edits it',
      async begin(button: HTMLElement, { change }: Opened) {
        button.contentEditable = 'true';
        button.focus();
        // The field is at the end until something comes below it.
        change({ rows: rowsOf(100, 200) });
        await painted();
        return () => button.blur();
      },
    },
  ])('keeps a row in its place for whoever $name', async ({ begin }) => {
    const opened = open();
    const { row, change, left, topOf } = opened;
    await expect.poll(() => row(199) && Math.round(left())).toBe(0);
    const button = find(row(197) as HTMLElement, 'button');
    // The published list takes no pointer while it scrolls.
    await expect.poll(() => getComputedStyle(button).pointerEvents).toBe('auto');
    const end = await begin(button, opened);
    // Measured only after `begin`, since an edited row still moves up as r200 comes, and is held
    // from then on.
    const before = topOf(197);
    for (const last of [201, 202, 203]) {
      change({ rows: rowsOf(100, last) });
      for (let frame = 0; frame < 4; frame++) {
        await painted();
        expect(Math.abs(topOf(197) - before), `frame ${frame}`).toBeLessThanOrEqual(1);
      }
    }
    await end();
    for (let frame = 0; frame < 4; frame++) await painted();
    expect(row(203) && Math.round(left())).toBe(0);
  });

  test('shows at once what a press brings in the newest row', async () => {
    const { row, change, left, container } = open();
    await expect.poll(() => row(199) && Math.round(left())).toBe(0);
    const present = [...container.querySelectorAll('button')].at(-1);
    const button = find(row(199) as HTMLElement, 'button');
    await expect.poll(() => getComputedStyle(button).pointerEvents).toBe('auto');
    // With the clock held, the pause from hovering can't run out by itself, so only the press can
    // end it before the row grows.
    holdTime();
    await hover(button);
    // The pressed row itself gets 100 pixels higher, and the log has to follow that growth.
    button.onclick = () => change({ rows: rowsOf(100, 199, 199) });
    await press(button);
    await painted();
    await painted();
    expect(Math.round(left())).toBe(0);
    expect(present?.tabIndex).toBe(-1);
  });

  test('keeps the rows that are edited or have the focus, and goes to the end after a send', async () => {
    const { log, row, change, left } = open();
    await expect.poll(() => row(199)).not.toBeNull();
    change({ keep: 'r195' });
    find(row(199) as HTMLElement, 'button').focus();
    await turnWheel(log, { y: -3_000 });
    await expect.poll(() => left()).toBeGreaterThan(2_000);
    // r190 shows that rows near the end are unmounted by now, so r199 is there for its focus and
    // r195 for `keep`.
    await expect.poll(() => row(190)).toBeNull();
    expect(row(199)?.contains(document.activeElement)).toBe(true);
    expect(row(195)).not.toBeNull();
    change({ toEnd: 1 });
    await expect.poll(() => Math.round(left())).toBe(0);
  });
});

const nextFrame = () => new Promise((done) => requestAnimationFrame(done));
/** Also while a test holds the time. */
const afterwards = window.setTimeout.bind(window);
/** Once the next frame shows: rows are still being measured as it begins. */
const painted = () => new Promise((done) => requestAnimationFrame(() => afterwards(done)));

/** Whether a scroller has come to rest. */
async function settled(log: Element) {
  // Two looks 120 milliseconds apart. False only means not yet, which is why the tests poll this.
  const top = log.scrollTop;
  await new Promise((resolve) => setTimeout(resolve, 120));
  return log.scrollTop === top;
}
