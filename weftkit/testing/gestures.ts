/**
 * What a person does to a page, as real input: the browser makes the events, moves the focus and
 * runs its own defaults.
 *
 * A gesture ends when the browser has handled it. What follows in timers or frames is for
 * `expect.poll`.
 */
import { onTestFinished } from 'vitest';
import { cdp, type Locator, userEvent } from 'vitest/browser';
import { drawnScale, drawWhole } from '#weftkit/testing/drawn.ts';
import { judgePress } from '#weftkit/testing/missed-press.ts';

/** An element is met in its middle, a point lies where `clientX` and `clientY` tell. */
export type Spot = Element | Locator | Point;
export type Point = { x: number; y: number };

export type PointerOptions = {
  by?: 'mouse' | 'pen' | 'touch';
  button?: 'left' | 'middle' | 'right';
  /** The modifier keys held meanwhile, which touch does not know. */
  keys?: (keyof typeof MODIFIERS)[];
};

const MODIFIERS = { Alt: 1, Control: 2, Meta: 4, Shift: 8 };

/** What isn't there by then never comes, however busy the machine is. */
const PATIENCE_MS = 40_000;

/** What still moves would be missed, and so would what has no place yet. */
const STILL_FRAMES = 2;

/** Some things give way a little under the mouse, or as they are pressed. */
const GIVE_PX = 1.5;

/** `times` 2 makes a double press, on the same place whatever the first one has brought there. */
export async function press(spot: Spot, options: PointerOptions & { times?: number } = {}) {
  const time = options.times ? createQuickTime() : undefined;
  const { at, held } = await takeHold(spot, options, time);
  await held.release();
  for (let count = 2; count <= (options.times ?? 1); count++) {
    const again = await holdDown(at, options, count, time);
    await again.release();
  }
}

/** Presses and keeps pressing, until `release`. */
export async function hold(spot: Spot, options: PointerOptions = {}) {
  const { held } = await takeHold(spot, options);
  return held;
}

/** Presses at `from`, moves in `steps` and lets go at `to`. */
export async function drag(
  from: Spot,
  to: Spot,
  { steps = 4, ...options }: PointerOptions & { steps?: number } = {},
) {
  // What the mouse brings there may move the place to let go at.
  await comeTo(from, options);
  const end = await pointOf(to);
  const { at: start, held } = await takeHold(from, options);
  for (let step = 1; step <= steps; step++) {
    await held.moveTo({
      x: start.x + ((end.x - start.x) * step) / steps,
      y: start.y + ((end.y - start.y) * step) / steps,
    });
  }
  await held.release();
}

export async function hover(spot: Spot) {
  await comeTo(spot, {});
}

/** Turns the wheel over the spot; positive numbers scroll down and right. */
export async function turnWheel(spot: Spot, { x = 0, y = 0 }: Partial<Point>) {
  await drawWhole();
  await cdp().send('Input.dispatchMouseEvent', {
    type: 'mouseWheel',
    ...inWindow(await pointOf(spot)),
    deltaX: x,
    deltaY: y,
  });
  // The page scrolls only then.
  await nextFrame();
  await nextFrame();
}

/** Each one a key, or keys held together: `pressKeys('ArrowDown', 'Control+Shift+k')`. */
export async function pressKeys(...presses: string[]) {
  for (const keys of presses) {
    const held = keys.split(/\+(?=.)/);
    const last = held.pop() ?? '';
    const downs = held.map((key) => `{${key}>}`).join('');
    const ups = held.map((key) => `{/${key}}`).join('');
    await userEvent.keyboard(`${downs}${keyText(last)}${ups}`);
  }
}

/** Keeps a key down, which repeats as often as told. Gives its release. */
export async function holdKey(key: string, repeats = 0) {
  const name = key === 'Space' ? ' ' : key;
  await userEvent.keyboard(`{${name}>${repeats + 1}}`);
  return () => userEvent.keyboard(`{/${name}}`);
}

/** Types into what has the focus, letter by letter. */
export async function type(text: string) {
  await userEvent.keyboard(text.replace(/[{[]/g, '$&$&'));
}

/**
 * Types as people do who write Japanese or Chinese: each step replaces the unfinished word, then
 * `text` takes its place. Without `text` the word stays unfinished.
 */
export async function typeThroughInputMethod(steps: string[], text?: string) {
  if (!document.hasFocus()) window.focus();
  for (const step of steps) {
    await inputMethodKey('Process', () =>
      cdp().send('Input.imeSetComposition', {
        text: step,
        selectionStart: step.length,
        selectionEnd: step.length,
      }),
    );
  }
  if (text !== undefined) {
    await inputMethodKey('Enter', () => cdp().send('Input.insertText', { text }));
  }
}

/** Input methods take the key for themselves, and the page learns only that one went down. */
async function inputMethodKey(key: string, run: () => Promise<unknown>) {
  const event = { key, windowsVirtualKeyCode: 229 };
  await cdp().send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...event });
  await run();
  await cdp().send('Input.dispatchKeyEvent', { type: 'keyUp', ...event });
}

/** What has gone as the button goes down is aimed at again, as people do. */
async function takeHold(spot: Spot, options: PointerOptions, time?: () => number) {
  const begun = performance.now();
  while (true) {
    const { at, element } = await comeTo(spot, options);
    const foreseen = document.elementFromPoint(at.x, at.y);
    const isMet = judgePress(
      (event) =>
        !element ||
        (isStillAt(element, at) &&
          (event.target === foreseen || event.composedPath().includes(element))),
    );
    const held = await holdDown(at, options, 1, time);
    if (isMet()) return { at, held };
    await held.giveUp();
    if (performance.now() - begun > PATIENCE_MS) throw new Error('It moves away from each press');
  }
}

/** A mouse is there before it presses. */
async function comeTo(spot: Spot, options: PointerOptions) {
  if (options.by === 'touch') {
    await drawWhole();
    return aimAt(spot);
  }
  leaveAfterTest();
  const mouse = createMouse(options);
  const begun = performance.now();
  while (true) {
    const aim = await aimAt(spot);
    await mouse.come(aim.at);
    if (!aim.element || isStillAt(aim.element, aim.at)) return aim;
    if (performance.now() - begun > PATIENCE_MS) throw new Error('It moves away from the mouse');
  }
}

function isStillAt(element: Element, { x, y }: Point): boolean {
  const now = middleOf(element.getBoundingClientRect());
  return element.isConnected && Math.hypot(now.x - x, now.y - y) < GIVE_PX;
}

async function holdDown(
  from: Point,
  options: PointerOptions,
  clickCount: number,
  time?: () => number,
) {
  const pointer = options.by === 'touch' ? createFinger(time) : createMouse(options, clickCount);
  let at = from;
  await pointer.down(at);

  const moveTo = async (next: Spot) => {
    at = await pointOf(next);
    await pointer.move(at);
  };
  return {
    moveTo,
    moveBy: (x: number, y: number) => moveTo({ x: at.x + x, y: at.y + y }),
    release: () => pointer.up(at),
    giveUp: () => pointer.giveUp(at),
  };
}

function createMouse({ by, button = 'left', keys = [] }: PointerOptions, clickCount = 0) {
  const send = (type: 'mouseMoved' | 'mousePressed' | 'mouseReleased', at: Point, held: boolean) =>
    cdp().send('Input.dispatchMouseEvent', {
      type,
      ...inWindow(at),
      button: type === 'mouseMoved' && !held ? 'none' : button,
      buttons: held ? { left: 1, right: 2, middle: 4 }[button] : 0,
      // As a real mouse has it; without, a press looks like a screen reader's.
      force: held ? 0.5 : 0,
      clickCount,
      modifiers: keys.reduce((bits, key) => bits | MODIFIERS[key], 0),
      pointerType: by === 'pen' ? 'pen' : 'mouse',
    });

  return {
    come: (at: Point) => send('mouseMoved', at, false),
    down: (at: Point) => send('mousePressed', at, true),
    move: (at: Point) => send('mouseMoved', at, true),
    up: (at: Point) => send('mouseReleased', at, false),
    giveUp: (at: Point) => send('mouseReleased', at, false),
  };
}

/**
 * In seconds. The browser knows two taps for a double tap by their times, which a busy machine would draw
 * apart.
 */
function createQuickTime() {
  let last = Date.now() / 1000;
  return () => {
    last = Math.min(last + 0.02, Date.now() / 1000);
    return last;
  };
}

function createFinger(time?: () => number) {
  const send = (
    type: 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel',
    touchPoints: Point[],
  ) =>
    cdp().send('Input.dispatchTouchEvent', {
      type,
      touchPoints,
      ...(time && { timestamp: time() }),
    });

  return {
    down: (at: Point) => send('touchStart', [inWindow(at)]),
    move: (at: Point) => send('touchMove', [inWindow(at)]),
    async up() {
      await send('touchEnd', []);
      // The browser makes the click of a tap only then.
      await nextFrame();
      await nextFrame();
    },
    giveUp: () => send('touchCancel', []),
  };
}

const moveMouse = (to: Point) =>
  cdp().send('Input.dispatchMouseEvent', { type: 'mouseMoved', ...inWindow(to) });

let leaves = false;

/** A mouse that stayed would hover over whatever the next test shows there. */
function leaveAfterTest() {
  if (leaves) return;
  leaves = true;
  onTestFinished(async () => {
    leaves = false;
    await leave();
  });
}

const leave = () => moveMouse({ x: window.innerWidth - 1, y: window.innerHeight - 1 });

const nextFrame = () => new Promise(requestAnimationFrame);

const pointOf = async (spot: Spot): Promise<Point> => (await aimAt(spot)).at;

async function aimAt(spot: Spot): Promise<{ at: Point; element?: Element }> {
  if ('x' in spot && !(spot instanceof Element)) return { at: spot };
  const begun = performance.now();
  while (true) {
    const element = 'findElement' in spot ? await spot.findElement({ timeout: PATIENCE_MS }) : spot;
    element.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior: 'instant' });
    const place = await placeOf(element, begun);
    if (place) return { at: middleOf(place), element };
  }
}

const middleOf = ({ x, y, width, height }: DOMRect): Point => ({
  x: x + width / 2,
  y: y + height / 2,
});

/** Where it stands still. Nothing once it has left the page, where another may be in its place. */
async function placeOf(element: Element, begun: number) {
  let box = element.getBoundingClientRect();
  let cover = coverOf(box, element);
  for (let still = 0; still < STILL_FRAMES; ) {
    await nextFrame();
    if (performance.now() - begun > PATIENCE_MS) throw new Error('It has no place on the page');
    if (!element.isConnected) return;
    const next = element.getBoundingClientRect();
    const above = coverOf(next, element);
    const stays =
      isSamePlace(next, box) && (next.width || next.height) && isSamePlace(above, cover);
    const isThere =
      stays && !isAboutToMove(element) && !isCovered(next, element) && !isSettling(element);
    still = isThere && !(await isUnderNotice(next, element)) ? still + 1 : 0;
    box = next;
    cover = above;
  }
  return box;
}

/** Where that is what lies over its middle, such as a row on the way to its own place. */
function coverOf(place: DOMRect, element: Element): DOMRect | undefined {
  const { x, y } = middleOf(place);
  const met = document.elementFromPoint(x, y);
  return met && !element.contains(met) ? met.getBoundingClientRect() : undefined;
}

const isSamePlace = (one?: DOMRect, other?: DOMRect) => one?.x === other?.x && one?.y === other?.y;

/**
 * On a busy machine a transition stands at its beginning for many frames. What follows a scrollbar
 * that isn't there would wait for ever.
 */
const isAboutToMove = (element: Element) =>
  animationsAround(element).some(
    ({ pending, timeline }) => pending && timeline === document.timeline,
  );

/** What still folds out around it cuts it off, and rows that make room for it slide over it. */
function isCovered(place: DOMRect, element: Element) {
  const { x, y } = middleOf(place);
  const met = document.elementFromPoint(x, y);
  if (!met || element.contains(met)) return false;
  return [...animationsAround(element), ...animationsAround(met)].some(
    (animation) =>
      animation instanceof CSSTransition && /^(height|top)$/.test(animation.transitionProperty),
  );
}

/** People read what has just come before they answer it. */
const isSettling = (element: Element) => element.closest('[data-settling]') !== null;

const animationsAround = (element: Element) =>
  document
    .getAnimations()
    .filter(({ effect }) => effect instanceof KeyframeEffect && effect.target?.contains(element));

/** A notice goes by itself, unless the mouse rests on it. */
async function isUnderNotice(place: DOMRect, element: Element) {
  const { x, y } = middleOf(place);
  const notices = document.elementFromPoint(x, y)?.closest('[data-slot=toast-region]');
  if (!notices || notices.contains(element)) return false;
  await leave();
  return true;
}

/** The tests run in a frame, while input is told in the window's own pixels, as they are drawn. */
function inWindow({ x, y }: Point): Point {
  const frame = window.frameElement?.getBoundingClientRect() ?? new DOMRect(0, 0, innerWidth);
  const scale = frame.width / window.innerWidth;
  return { x: (frame.x + x * scale) * drawnScale(), y: (frame.y + y * scale) * drawnScale() };
}

function keyText(key: string) {
  if (key === 'Space') return ' ';
  if (key === '{' || key === '[') return key + key;
  return key.length === 1 ? key : `{${key}}`;
}
