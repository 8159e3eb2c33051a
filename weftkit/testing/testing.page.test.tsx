/*
 * Runs the gesture, mounting and question helpers against real elements in a browser and compares
 * what the page got with what was asked for. The pointer and key tests mostly put a little HTML in
 * the page, listen on it through one shared recorder, perform a gesture and compare the resulting
 * list in order. The tests for moving targets change the page while a press is on its way.
 * Listening has to begin before the gesture or the change, since nothing earlier is recorded.
 */
import { useEffect, useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import {
  drag,
  hold,
  holdKey,
  press,
  pressKeys,
  type,
  typeThroughInputMethod,
} from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find, placeHtml } from '#weftkit/testing/place.ts';
import { focused, hearAnnouncements, heard } from '#weftkit/testing/questions.ts';

/**
 * Entries join the type, the pointer type or key, and a mark for events made by script, so an
 * exact match also proves that the input was real. The space key gives `keydown` and two spaces,
 * because `' '` is truthy and passes the filter.
 */
function record(target: EventTarget, types: string[]) {
  const seen: string[] = [];
  for (const type of types) {
    target.addEventListener(type, (event) => {
      const kind = event instanceof PointerEvent ? event.pointerType : '';
      const key = event instanceof KeyboardEvent ? event.key : '';
      seen.push([type, kind || key, event.isTrusted ? '' : 'by script'].filter(Boolean).join(' '));
    });
  }
  return seen;
}

test.each(['mouse', 'pen', 'touch'] as const)("a press by %s is the browser's own", async (by) => {
  const button = find(placeHtml('<button>Save</button>'), 'button');
  const seen = record(button, ['pointerdown', 'pointerup', 'click']);
  await press(button, { by });
  expect(seen).toEqual([`pointerdown ${by}`, `pointerup ${by}`, `click ${by}`]);
});

test.each([
  {
    name: 'folds out',
    html: '<div style="height: 0; overflow: clip"><button style="margin-top: 100px">Save</button></div>',
    moves: { height: '130px' },
  },
  {
    name: 'has a row sliding over it',
    html: '<button>Save</button><div style="position: absolute; inset: 0">Bob</div>',
    moves: { top: '100px' },
  },
])('a press meets what still $name', async ({ html, moves }) => {
  const place = placeHtml(html);
  place.style.position = 'relative';
  const seen = record(find(place, 'button'), ['click']);
  const mover = find(place, 'div');
  mover.style.transition = 'height 300ms, top 300ms';
  // Reading the box makes the browser take in the starting style. Without it both changes would be
  // seen as one, and no transition would run.
  mover.getBoundingClientRect();
  Object.assign(mover.style, moves);
  await press(find(place, 'button'));
  expect(seen).toEqual(['click mouse']);
});

test('a press waits for a row that a script still moves over its aim', async () => {
  const place = placeHtml(
    '<button>Save</button><div style="position: absolute; inset: 0">Bob</div>',
  );
  place.style.position = 'relative';
  const seen = record(find(place, 'button'), ['click']);
  const row = find(place, 'div');
  let top = 0;
  // A script's steps don't appear among the document's animations. Only the row's changing box,
  // compared from frame to frame, can hold the press back.
  const glide = () => {
    row.style.top = `${++top}px`;
    if (top < 60) requestAnimationFrame(glide);
  };
  glide();
  await press(find(place, 'button'));
  expect(seen).toEqual(['click mouse']);
});

test.each([
  { by: 'mouse', begin: 'mousePressed' },
  { by: 'touch', begin: 'touchStart' },
] as const)('a press by $by follows what moves away just before it', async ({ by, begin }) => {
  // Shrinking keeps the middle where it is and the shift is 1px, less than the 1.5px a target may
  // give way.
  const place = placeHtml(`
    <style>button:active { scale: 0.9; translate: 0 1px }</style>
    <button>Save</button><button>Delete</button>`);
  const save = find(place, 'button');
  const other = find(place, 'button + button');
  place.style.position = 'relative';
  // Both buttons lie on one spot with Save on top, so once Save moves, Delete is under the
  // pointer.
  for (const button of [other, save]) button.style.cssText = 'position: absolute; top: 0; left: 0';
  save.style.zIndex = '1';
  const seen = record(save, ['pointerdown', 'click']);
  const pressedInstead = record(other, ['pointerdown', 'mousedown', 'focus', 'pointerup', 'click']);

  const { send } = WebSocket.prototype;
  const sending = vi.spyOn(WebSocket.prototype, 'send');
  onTestFinished(() => sending.mockRestore());
  // Save moves as the command for the press leaves, after its place was checked. A second try sets
  // the same 60px again, so Save then stays put and can be met.
  sending.mockImplementation(function (this: WebSocket, told) {
    if (String(told).includes(begin)) save.style.top = '60px';
    send.call(this, told);
  });
  await press(save, { by });
  await expect.poll(() => seen).toEqual([`pointerdown ${by}`, `click ${by}`]);
  expect(pressedInstead).toEqual([]);
});

test('a drag moves from here to there, pixel by pixel', async () => {
  // Without `touch-action: none` the browser could take the finger's move for panning and cancel
  // the pointer.
  const area = placeHtml('<div style="width: 300px; height: 100px; touch-action: none"></div>');
  const moves: string[] = [];
  area.addEventListener('pointermove', (event) => {
    // Leaves out the mouse's way to the start, when no button is down.
    if (event.buttons) moves.push(`${event.clientX} ${event.clientY}`);
  });
  await drag({ x: 50, y: 50 }, { x: 53, y: 50 }, { steps: 3 });
  expect(moves).toEqual(['51 50', '52 50', '53 50']);

  // Empties the list in place, as the listener holds on to this array.
  moves.length = 0;
  const held = await hold({ x: 60, y: 60 }, { by: 'touch' });
  await held.moveBy(40, 0);
  await held.release();
  expect(moves.at(-1)).toBe('100 60');
});

test('keys and text go to what has the focus', async () => {
  const field = find(placeHtml('<input aria-label="Name">'), 'input');
  await press(field);
  expect(focused()).toBe(field);
  const seen = record(field, ['keydown']);

  await type('a{b[ é');
  // Selects and deletes what was typed, then writes a space and a plus. A lone `+` is a key here,
  // not a separator.
  await pressKeys('Control+a', 'Backspace', 'Space', '+');
  expect(field.value).toBe(' +');
  expect(seen.slice(-5)).toEqual([
    'keydown Control',
    'keydown a',
    'keydown Backspace',
    'keydown  ',
    'keydown +',
  ]);
  // Two repeats after the first stroke make three letters.
  const release = await holdKey('x', 2);
  await release();
  expect(field.value).toBe(' +xxx');
});

test('an input method composes before it writes', async () => {
  const field = find(placeHtml('<input>'), 'input');
  field.focus();
  const seen: string[] = [];
  const keyCodes = new Set<number>();
  for (const name of ['compositionstart', 'compositionend'] as const) {
    field.addEventListener(name, () => seen.push(name));
  }
  field.addEventListener('keydown', (event) => keyCodes.add(event.keyCode));

  await typeThroughInputMethod(['に', 'にほ']);
  // The second step replaces the first within the same composition, so only one start is seen.
  expect([field.value, seen.length]).toEqual(['にほ', 1]);
  // With no steps, the text takes the place of the word left unfinished above.
  await typeThroughInputMethod([], '日本');

  expect(field.value).toBe('日本');
  expect(seen).toEqual(['compositionstart', 'compositionend']);
  expect([...keyCodes]).toEqual([229]);
});

test('a screen reader tells role, name and states, and what live regions say', async () => {
  const said = hearAnnouncements();
  const place = placeHtml(`
    <button aria-expanded="false" title="All of it">More</button>
    <input type="checkbox" aria-label="Mute" disabled>
    <p aria-hidden="true">Secret</p>
    <div role="status"></div>`);

  expect(await heard(find(place, 'button'))).toMatchObject({
    role: 'button',
    name: 'More',
    description: 'All of it',
    expanded: false,
  });
  expect(await heard(find(place, 'input'))).toMatchObject({
    name: 'Mute',
    checked: false,
    disabled: true,
  });
  expect(await heard(find(place, 'p'))).toBeUndefined();

  // The observer reports after the current script, so the list is polled.
  find(place, '[role=status]').textContent = 'Saved';
  await expect.poll(() => said).toEqual(['Saved']);
});

/**
 * The size turns 1 when the observer first reports, which shows that the effect has run.
 */
function Widget({ forgets }: { forgets: boolean }) {
  const [size, setSize] = useState(0);
  useEffect(() => {
    const listener = () => {};
    const observer = new ResizeObserver(() => setSize(1));
    window.addEventListener('blur', listener);
    observer.observe(document.body);
    if (forgets) return;
    return () => {
      window.removeEventListener('blur', listener);
      observer.disconnect();
    };
  }, [forgets]);
  return <output>{size}</output>;
}

test('a mounted component leaves only what it forgot', async () => {
  // Comes before the count so that what is set up once, like React's own listener on the document,
  // isn't taken for a leftover.
  const once = mount(<Widget forgets={false} />);
  await expect.element(page.getByRole('status')).toHaveTextContent('1');
  once.unmount();
  const left = countLeftovers();

  mount(<Widget forgets={false} />).unmount();
  expect(left()).toEqual({ listeners: 0, observers: 0 });
  mount(<Widget forgets />).unmount();
  // The window and the body outlast the component, so what hangs on them still counts.
  expect(left()).toEqual({ listeners: 1, observers: 1 });
});
