/*
 * Tries out drags on a button whose center every gesture presses: first `bindDrag` alone, then a
 * session that reads the first moves to decide. Callbacks and the button's click listener write to
 * one array, `seen`, so the expectations also fix their order. An `end` without a `click` after it
 * means that the click was swallowed.
 */
import { expect, test } from 'vitest';
import {
  bindDrag,
  type DragOptions,
  isDragPress,
} from '#weftkit/core/foundation/drag-and-drop/drag.ts';
import {
  createDragSession,
  type WaitOptions,
} from '#weftkit/core/foundation/drag-and-drop/drag-session.ts';
import { hold, press, pressKeys } from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';

const CENTER = { x: 100, y: 100 };

/** A large button, and all that happens to it. */
function createButton() {
  const place = placeHtml(
    '<button style="position: fixed; inset: 0 auto auto 0; width: 200px; height: 200px; touch-action: none">',
  );
  const button = find(place, 'button');
  const seen: string[] = [];
  button.addEventListener('click', () => seen.push('click'));
  return { button, seen };
}

/**
 * The options are spread last, so `onMove: undefined` silences the moves, which would otherwise be
 * recorded between the other entries.
 */
function createDrag(options: DragOptions = {}) {
  const { button, seen } = createButton();
  button.addEventListener('pointerdown', (event) => {
    bindDrag(button, event, {
      onMove: ({ x, y }) => seen.push(`move ${x - CENTER.x} ${y - CENTER.y}`),
      onEnd: (_event, canceled) => seen.push(canceled ? 'canceled' : 'end'),
      ...options,
    });
    if (!isDragPress(event)) seen.push('not followed');
  });
  return { button, seen };
}

test.each(['mouse', 'touch'] as const)(
  'a %s that moves by 3 pixels drags, else it clicks',
  async (by) => {
    const { seen } = createDrag({ onMove: undefined });
    for (const distance of [2, 3]) {
      const held = await hold(CENTER, { by });
      await held.moveBy(distance, 0);
      await held.release();
    }
    await press(CENTER, { by });
    // Without a threshold even a still press ends as a drag. Two pixels give `end` and `click`,
    // three give `end` alone, and the last press clicks again, because its pointerdown stops the
    // swallowing that still waits. A finger's click may come late, hence the poll.
    await expect.poll(() => seen).toEqual(['end', 'click', 'end', 'end', 'click']);
  },
);

test('a threshold holds the drag back, and the start may be refused', async () => {
  let refuses = false;
  const { button, seen } = createDrag({
    threshold: 8,
    onStart(event) {
      seen.push(`start ${event.clientX - CENTER.x} ${button.hasPointerCapture(event.pointerId)}`);
      return !refuses;
    },
  });
  const held = await hold(CENTER);
  await held.moveBy(8, 8);
  // The threshold holds for each axis and has to be exceeded: 8 and 8 stay within it, 9 does not.
  expect(seen).toEqual([]);
  await held.moveBy(1, 0);
  await held.release();
  // With a threshold, the pointer is captured only once `onStart` has agreed, so it reads false
  // here. The end flushes a waiting move first.
  expect(seen).toEqual(['start 9 false', 'move 9 8', 'end']);

  refuses = true;
  const again = await hold(CENTER);
  await again.moveBy(20, 0);
  await again.moveBy(20, 0);
  await again.release();
  // A refusal removes the listeners: the second move asks nobody, no end is told, and the click
  // passes.
  expect(seen.slice(3)).toEqual(['start 20 false', 'click']);
});

test('moves come once a frame, with all of their distance', async () => {
  const { button, seen } = createButton();
  const sums = { x: 0, y: 0, frames: 0 };
  button.addEventListener('pointerdown', (event) => {
    bindDrag(button, event, {
      onMove({ movementX, movementY }) {
        sums.x += movementX;
        sums.y += movementY;
        sums.frames++;
      },
    });
    // Sent within one handler, the three moves leave no room for a frame between them. Their steps
    // add up as 10 + 10 + 10, not 10 + 20 + 30.
    for (const step of [10, 20, 30]) {
      const { pointerId, clientX, clientY } = event;
      const at = { clientX: clientX + step, clientY: clientY - step, buttons: 1, bubbles: true };
      button.dispatchEvent(new PointerEvent('pointermove', { pointerId, ...at }));
    }
  });
  const held = await hold(CENTER);
  await expect.poll(() => sums).toEqual({ x: 30, y: -30, frames: 1 });
  await held.release();
  expect(seen).toEqual([]);
});

test('Escape cancels a drag, and nothing of it stays behind', async () => {
  const left = countLeftovers();
  const { button, seen } = createDrag({ cancelOnEscape: true, onMove: undefined });
  // Counted with the button's own listeners in place, so only what the drag adds can differ.
  const before = left();
  window.focus();
  const held = await hold(CENTER);
  await held.moveBy(30, 0);
  await pressKeys('Escape');
  expect(seen).toEqual(['canceled']);
  await held.moveBy(30, 0);
  await held.release();
  expect(seen).toEqual(['canceled']);
  // After the release, the swallowing of the click may wait for another half second.
  await expect.poll(left).toEqual(before);
  await press(button);
  expect(seen).toEqual(['canceled', 'end', 'click']);
});

test('a session waits for a move that tells, follows it, or takes the tap', async () => {
  const { button, seen } = createButton();
  let destroy = () => {};
  const session = createDragSession((cleanup) => {
    destroy = cleanup;
  });
  const options: WaitOptions = {
    pick(event) {
      const x = event.clientX - CENTER.x;
      const y = event.clientY - CENTER.y;
      // Undefined keeps the session waiting, so moves of up to 5 pixels decide nothing.
      return Math.abs(y) > 5 ? false : Math.abs(x) > 5 ? true : undefined;
    },
    onTap: () => seen.push('tap'),
    onEnd: (_event, canceled) => seen.push(canceled ? 'canceled' : 'end'),
  };
  button.addEventListener('pointerdown', (event) => {
    if (session.accepts(event)) session.startOnMove(button, event, options);
  });

  await press(CENTER);
  expect(seen.splice(0)).toEqual(['tap', 'click']);

  const across = await hold(CENTER);
  await across.moveBy(6, 0);
  await across.release();
  // The drag starts at the picked move and ends 0 pixels from it, but 6 from the press, so the
  // session itself swallows the click.
  expect(seen.splice(0)).toEqual(['end']);

  const along = await hold(CENTER);
  await along.moveBy(0, 6);
  await along.moveBy(60, 0);
  await along.release();
  // Once let go, the press is not picked up again, even by 60 pixels across.
  expect(seen.splice(0)).toEqual(['click']);

  const late = await hold(CENTER);
  await late.moveBy(6, 0);
  destroy();
  expect(seen).toEqual(['canceled']);
  await late.release();
});
