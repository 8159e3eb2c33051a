/*
 * Drives a channel with a long history in a real browser and checks where its rows stand while the
 * reader scrolls, jumps, writes or edits. Each test opens a workspace through one helper, waits
 * for a row to show, acts, and then polls the page, since rows enter and leave it as the log
 * moves. Positions are measured from the boxes of the rows and of the log, so the tests hold for
 * what is seen and not for how the list is kept.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { press, pressKeys, turnWheel, type } from '#weftkit/testing/gestures.ts';

/**
 * Looked up anew on each call, so that a log that was drawn again isn't measured by its old
 * element.
 */
const log = () => page.getByRole('log').element() as HTMLElement;
/**
 * Null means that the row isn't in the page just now, not that the message is gone.
 */
const rowOf = (id: string) => log().querySelector<HTMLElement>(`[data-message="${id}"]`);
/** Once the next frame shows: rows are still being measured as it begins. */
const nextFrame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));

/** Whether no row lies across the middle of the log. */
function isBlank() {
  // Both boxes are in window coordinates, so they can be compared without regard to scrolling.
  const { top, height } = log().getBoundingClientRect();
  const middle = top + height / 2;
  return ![...log().querySelectorAll('[data-row]')].some((row) => {
    const box = row.getBoundingClientRect();
    // The edges count, so two rows that meet exactly in the middle don't make it blank.
    return box.top <= middle && box.bottom >= middle;
  });
}

/** How far a message stands from the middle of the log. */
function offMiddle(id: string) {
  // A missing row gives NaN, which is neither less nor greater than any number, so the polls on
  // this distance go on waiting instead of passing.
  const row = rowOf(id)?.getBoundingClientRect();
  const box = log().getBoundingClientRect();
  return row ? Math.abs(row.top + row.height / 2 - box.top - box.height / 2) : Number.NaN;
}

/**
 * The messages are written straight through the backend, in Bob's name, and read back oldest
 * first: the tests take the last entry as the newest.
 */
async function openHistory() {
  const opened = await openWorkspace({ channels: ['boats'] });
  const channelId = opened.idOf('boats');
  await opened.backend.writeMessages(channelId, (await opened.bob.users.current())?.id ?? '', 150);
  const list = await opened.bob.messages.list({ channelId, limit: 500 });
  return { ...opened, channelId, messages: list?.messages ?? [] };
}

test('whoever reads back keeps the line that they read, frame by frame', async () => {
  const { serverId, channelId, messages } = await openHistory();
  // With a shorter history the scrolling below could reach the start before much was tested.
  expect(messages.length).toBeGreaterThanOrEqual(150);
  openPlace({ room: serverId, channelId }, { write: true });
  await expect.poll(() => rowOf(messages.at(-1)?.id ?? '')).not.toBeNull();

  const frames: string[] = [];
  // Fifteen turns of 500 pixels go 7,500 pixels up, which must be enough to reach the start of the
  // channel.
  for (let turn = 0; turn < 15; turn++) {
    // The first row that begins more than 100 pixels below the top edge stands for the line being
    // read.
    const read = [...log().querySelectorAll<HTMLElement>('[data-message]')].find(
      (row) => row.getBoundingClientRect().top > log().getBoundingClientRect().top + 100,
    );
    const topOf = () => read?.getBoundingClientRect().top ?? 0;
    const start = topOf();
    let top = start;
    // Not awaited yet, so that the frames are watched while the wheel is still turning.
    const turned = turnWheel(log(), { y: -500 });
    for (let frame = 0; frame < 25; frame++) {
      await nextFrame();
      if (isBlank()) frames.push(`${turn}.${frame}: blank`);
      // A row that has left the page has no position left to compare.
      if (!read?.isConnected) break;
      // It goes down with the wheel, and never back or further.
      if (topOf() < top - 1 || topOf() > start + 501) {
        frames.push(`${turn}.${frame}: ${top} to ${topOf()} from ${start}`);
      }
      top = topOf();
    }
    await turned;
  }
  // Jumps are gathered and compared at the end, so a failure lists every bad frame with its turn.
  expect(frames).toEqual([]);
  await expect.element(page.getByRole('log')).toHaveTextContent('start of the channel');
});

test('a message of long ago comes to the middle, also the second time', async () => {
  const { serverId, channelId, messages } = await openHistory();
  // Halving by shift gives a whole index: 75 of 150 messages, far from both ends.
  const target = messages[messages.length >> 1];
  if (!target) throw new Error('No history');
  const message = { id: target.id, at: target.created_at };
  openPlace({ room: serverId, channelId });
  await expect.poll(() => rowOf(messages.at(-1)?.id ?? '')).not.toBeNull();
  // It is marked for a moment, which may be over before anybody looks.
  const looks = new Set<string>();
  // Collects the class names that the row has had, so a short marking is caught between two polls.
  const watching = new MutationObserver(() => {
    const row = rowOf(target.id);
    if (row) looks.add(row.className);
  });
  watching.observe(log(), { subtree: true, childList: true, attributeFilter: ['class'] });
  onTestFinished(() => watching.disconnect());
  for (const _ of ['once', 'again']) {
    openPlace({ room: serverId, channelId, message });
    await expect.poll(() => offMiddle(target.id)).toBeLessThan(60);
    // Moves the message away again, so the second visit must really scroll; 280 leaves some slack
    // below the 300 turned.
    await turnWheel(log(), { y: 300 });
    await expect.poll(() => offMiddle(target.id)).toBeGreaterThan(280);
  }
  // Two class names, the marked one and the plain one, show that the marking also came off.
  await expect.poll(() => looks.size).toBe(2);
  // Whoever writes sees it, from wherever they read, and each time.
  for (const text of ['Here I am', 'And here']) {
    await press(page.getByRole('textbox'));
    await type(text);
    await pressKeys('Enter');
    const sent = page.getByRole('log').getByText(text);
    await expect.element(sent).toBeInViewport();
    // Leaves the present, so that the next text is again written from further up.
    await turnWheel(log(), { y: -1_500 });
    await expect.element(sent).not.toBeInViewport();
  }
});

test('an answer and a pin lead to the message that they are about', async () => {
  const { serverId, channelId, messages } = await openHistory();
  const id = messages[messages.length >> 1]?.id ?? '';
  await rpc.messages.send({ channelId, text: 'This one', replyTo: id });
  await rpc.pins.pin({ id });
  openPlace({ room: serverId, channelId });
  // The first name is the quote above the answer, the second the link in the notice of the pin;
  // both lead to the same message.
  for (const name of [/^Jump to .* message$/, /^a message$/]) {
    await press(page.getByRole('button', { name }));
    await expect.poll(() => offMiddle(id)).toBeLessThan(60);
    await press(page.getByRole('button', { name: 'Jump to present' }).last());
    await expect.element(page.getByText('This one')).toBeInViewport();
  }
  await rpc.messages.remove({ id });
  await expect.element(page.getByText('Original message was deleted')).toBeVisible();
});

test('from long ago it is one press to the present, without all that lies between', async () => {
  const { backend, serverId, channelId, messages } = await openHistory();
  // Index 25 has well over a hundred newer messages after it, so the present can't already be
  // loaded around it.
  const { id = '', created_at: at = 0 } = messages[25] ?? {};
  openPlace({ room: serverId, channelId, message: { id, at } });
  const older = page.getByText("You're viewing older messages");
  await expect.element(older).toBeVisible();
  // With the list held back, the notice has to go on the press itself and not on the answer.
  await backend.misbehave({ to: 'messages.list', how: 'hold' });
  await press(page.getByRole('button', { name: 'Jump to present' }).last());
  await expect.element(older).not.toBeInTheDocument();
  await backend.behave();
  await expect.poll(() => rowOf(messages.at(-1)?.id ?? '')).not.toBeNull();
});

test('a message stays in the page while it is corrected, however far its author looks elsewhere', async () => {
  const { serverId, channelId, messages } = await openHistory();
  const id = await rpc.messages.send({ channelId, text: 'Mine' });
  openPlace({ room: serverId, channelId }, { write: true });
  await expect.poll(() => rowOf(id)).not.toBeNull();
  await expect.element(page.getByRole('textbox', { name: 'Message #boats' })).toHaveFocus();
  await pressKeys('ArrowUp');
  const field = page.getByRole('textbox', { name: 'Edit message' });
  await expect.element(field).toHaveFocus();
  await type(' too');
  // A jump to the very top, which takes the newest rows out of the page.
  log().scrollTop = 0;
  // The list was read before 'Mine' was sent, so its last entry is a neighbour of the edited row.
  // Once that one is gone, the field can only be there because it was kept.
  await expect.poll(() => rowOf(messages.at(-1)?.id ?? '')).toBeNull();
  await expect.element(field).toHaveValue('Mine too');
});
