/*
 * Runs the log in a real page, because its behavior depends on layout, scroll events and the web
 * view's own clamping. Each test opens a small scroller, changes its rows or box or scrolls it as
 * a reader would, and then compares the scroll position with the log's state. Size changes and
 * scrolls are reported later, so most checks wait for frames or poll.
 */
import { expect, test } from 'vitest';
import {
  createStickToBottom,
  type StickToBottomOptions,
} from '#weftkit/core/foundation/lists/stick-to-bottom.ts';
import { pressKeys, turnWheel } from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';
import { holdTime } from '#weftkit/testing/time.ts';

/**
 * Fixed heights without margins keep the sums exact: 20 rows make 1000 pixels, and in a box of 300
 * the end lies at 700.
 */
const row = (height = 50) => {
  const element = document.createElement('p');
  element.style.cssText = `height:${height}px;margin:0`;
  return element;
};

/**
 * The rows are there before `connect`, which goes to the end at once unless `initial` is false.
 */
function openLog(options: StickToBottomOptions = {}, count = 20) {
  const root = placeHtml(
    `<div tabindex="0" style="height:300px;overflow:auto"><section><div></div></section></div>`,
  );
  const scroller = find(root, 'div');
  const rows = find(root, 'section div');
  rows.append(...Array.from({ length: count }, () => row()));
  const log = createStickToBottom(options);
  const disconnect = log.connect(scroller);
  // Pixels left below the view, with 0 as the very end.
  const rest = () => scroller.scrollHeight - scroller.clientHeight - scroller.scrollTop;
  return { scroller, rows, log, rest, disconnect };
}

/** Somebody scrolls, which the log hears of in the next frame. */
const scrollTo = async (scroller: Element, top: number) => {
  scroller.scrollTop = top;
  await frames();
};
/**
 * Two frames, because size observers report after a frame's animation callbacks. A single one
 * would resolve before the log had heard of a change in that frame.
 */
const frames = () =>
  new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)));

test('follows its end, also while the box shrinks and grows with what is written', async () => {
  const { scroller, rows, log, rest } = openLog();
  expect(rest()).toBe(0);
  rows.append(row(70));
  await expect.poll(rest).toBe(0);
  scroller.style.height = '200px';
  await expect.poll(rest).toBe(0);

  // A bar comes to lie over the end, and the content makes room for it.
  find(scroller, 'section').style.paddingBottom = '80px';
  await expect.poll(rest).toBe(0);

  // What was written is sent: its field gets small again as the message joins.
  scroller.style.height = '300px';
  // Needs no waiting: the taller box lowers the greatest possible scroll position, and the web
  // view clamps to it at once.
  expect(rest()).toBe(0);
  rows.append(row());
  await expect.poll(rest).toBe(0);
  expect(log.get()).toEqual({ following: true, atBottom: true, unseen: false });
});

test('begins at its end, though its content shrinks and grows before anybody sees it', async () => {
  const { scroller, rows, rest } = openLog();
  // Leaves 950 pixels of content, so the web view itself pulls the scroller from 700 to 650. The
  // log must not take that for a reader scrolling up.
  rows.lastElementChild?.remove();
  // The web view takes the scroller along at once, and tells of it later.
  expect(scroller.scrollTop).toBe(650);
  rows.append(row(400));
  await expect.poll(rest).toBe(0);
});

test('follows again whoever comes back to the very place where it had been', async () => {
  const { scroller, log } = openLog();
  // Lets the event of the opening scroll pass first. The log remembers where it scrolled to
  // itself, and the call below sets that place again without any event to use it up. Coming back
  // to it must still count as the reader's doing.
  await frames();
  // Nothing moves, and no event tells of it.
  log.scrollToBottom();
  await scrollTo(scroller, 100);
  expect(log.get().following).toBe(false);
  await scrollTo(scroller, scroller.scrollHeight);
  expect(log.get().following).toBe(true);
});

test('holds what is read while rows join and change around it', async () => {
  const { scroller, rows, log } = openLog();
  // At 320 the row with index 7, which begins at 350, sits 30 pixels below the upper edge.
  await scrollTo(scroller, 320);
  expect(log.get()).toEqual({ following: false, atBottom: false, unseen: false });
  const read = rows.children[7];
  const place = () => read?.getBoundingClientRect().top;
  const before = place();

  // Has to come right before the rows join, as it records the distance from the end at that
  // moment.
  log.prepend();
  rows.prepend(row(500));
  await frames();
  expect(place()).toBe(before);
  // The first paragraph is now the row just prepended, so this is growth of 40 pixels above the
  // view, which is no news to the reader.
  Object.assign(find(rows, 'p').style, { height: '540px' });
  await frames();
  expect(place()).toBe(before);
  expect(log.get().unseen).toBe(false);

  // Growth below the view is news, and sets `unseen` without moving anything.
  rows.append(row());
  await frames();
  expect(place()).toBe(before);
  expect(log.get().unseen).toBe(true);
  await scrollTo(scroller, scroller.scrollHeight);
  expect(log.get()).toEqual({ following: true, atBottom: true, unseen: false });
});

test('pauses at its end, with what is read in its place, and follows again', async () => {
  const { scroller, rows, log, rest } = openLog();
  const read = rows.lastElementChild as HTMLElement;
  // Pausing stops the following but remembers that the reader was at the end, which is why
  // `resume` goes back there.
  const resume = log.pause(read);
  await frames();
  const before = read.getBoundingClientRect().top;
  // One above the view, and one in it.
  for (const grown of [rows.firstElementChild, read.previousElementSibling]) {
    Object.assign((grown as HTMLElement).style, { height: '90px' });
    rows.append(row());
    await frames();
    expect(read.getBoundingClientRect().top).toBe(before);
  }
  // Both appended rows lie below the view, 100 pixels in all, which is beyond the default
  // threshold of 24.
  expect(log.get()).toEqual({ following: false, atBottom: false, unseen: true });
  resume();
  expect(rest()).toBe(0);

  // Whoever scrolls in a pause is left there, and whoever wants to the end ends it.
  const second = log.pause(read);
  rows.append(row(400));
  // The log hears of the row first, and takes none of the scrolls back.
  for (const top of [scroller.scrollTop + 100, scroller.scrollTop + 50]) {
    rows.append(row());
    await scrollTo(scroller, top);
    expect(scroller.scrollTop).toBe(top);
  }
  // Ending this pause moves nothing, because the scrolls during it have given up the end.
  second();
  expect(rest()).toBeGreaterThan(200);
  log.pause(read);
  // Ends the pause by itself, without its release being called, so the next row is followed again.
  log.scrollToBottom();
  rows.append(row());
  await expect.poll(rest).toBe(0);
});

// Three rows are 150 pixels in a box of 300, so there is nothing to scroll and no reason to let
// go. In the textarea the arrow key moves the caret and says nothing about the log.
test.each([
  { name: 'a log that has no more to show', rows: 3, inner: '', follows: true },
  { name: 'the log', rows: 20, inner: '', follows: false },
  { name: 'a field in it', rows: 20, inner: '<textarea>Text</textarea>', follows: true },
])('keys upwards in $name', async ({ rows: count, inner, follows }) => {
  const { scroller, rows, log } = openLog({}, count);
  rows.lastElementChild?.insertAdjacentHTML('beforeend', inner);
  (inner ? find(rows, 'textarea') : scroller).focus();
  await pressKeys('ArrowUp');
  expect(log.get().following).toBe(follows);
});

test('lets its reader go up while an answer grows at its end', async () => {
  const { scroller, rows, log, rest } = openLog();
  const answer = row(100);
  rows.append(answer);
  await expect.poll(rest).toBe(0);
  const timer = setInterval(() => {
    answer.style.height = `${answer.offsetHeight + 2}px`;
  }, 8);
  // As a finger on a trackpad does, a little at a time.
  for (let step = 0; step < 20; step++) await turnWheel(scroller, { y: -4 });
  await expect.poll(rest).toBeGreaterThan(70);
  clearInterval(timer);
  expect(log.get().following).toBe(false);
});

test('takes a reader back who hardly moved, and stayed', async () => {
  const { wait, soon } = holdTime();
  const { scroller, log, rest } = openLog();
  await turnWheel(scroller, { y: -4 });
  // Four pixels are within the threshold of 24, so only the running rest time keeps the log from
  // following. Once its 300 milliseconds are over, the reader counts as being at the end.
  await soon(rest).toBe(4);
  expect(log.get().following).toBe(false);
  wait(300);
  expect(log.get().following).toBe(true);
});

test('lets a code block have its own scrolls', async () => {
  const { rows, log, rest } = openLog();
  const code = document.createElement('pre');
  code.style.cssText = 'height:100px;margin:0;overflow:auto';
  code.textContent = 'line\n'.repeat(50);
  rows.append(code);
  await expect.poll(rest).toBe(0);
  // The block needs room above for the turn to be its own. At its top, the same turn would go to
  // the log and end the following.
  code.scrollTop = 200;
  await turnWheel(code, { y: -50 });
  await expect.poll(() => code.scrollTop).toBeLessThan(200);
  expect(log.get().following).toBe(true);
});

test('counts as at the end within its threshold', async () => {
  const { scroller, log } = openLog({ threshold: 4, initial: false });
  // The end is at 700, so 695 is 5 pixels away and outside the threshold of 4, while 697 is 3 away
  // and inside. Getting inside also starts the following, though `initial` was false.
  const end = scroller.scrollHeight - scroller.clientHeight;
  await scrollTo(scroller, end - 5);
  expect(log.get().atBottom).toBe(false);
  await scrollTo(scroller, end - 3);
  expect(log.get()).toMatchObject({ atBottom: true, following: true });
  await scrollTo(scroller, 0);
  log.scrollToBottom({ behavior: 'smooth' });
  // Holds at once, before the smooth scroll has arrived.
  expect(log.get().following).toBe(true);
});

test('leaves nothing behind', () => {
  // Taken before the log opens, so that a listener or observer which `disconnect` forgets would
  // show in the count.
  const left = countLeftovers();
  openLog().disconnect();
  expect(left()).toEqual({ listeners: 0, observers: 0 });
});
