/**
 * The pointer that shows where a bot works: it glides to each control before the step runs, and a ring
 * marks the control. It's only for show, the step doesn't need it.
 */
import { createSignal } from '#common/signal.ts';
import { callerName } from '#src/bot-screen/caller.ts';
import type { CursorFeed, PresenceCursor } from '#src/cursors/share-cursors.ts';
import { isMotionReduced } from '#storybook/src/lib/reduced-motion.ts';
import { elementOf } from '#weftkit/core/page/observe/observe.ts';

type Point = { readonly x: number; readonly y: number };

const GLIDE_MS = 220;
const MOVE_FRAMES = 6;
const ARRIVE_MS = 130;
const AGAIN_MS = 36;
const SCROLL_TICK_MS = 50;
const SCROLL_TICKS = 20;
const RING_MS = 900;

/** Where it points in a wide control, so that it doesn't lie on what is written there. */
const AIM_PX = 28;
const NARROW_PX = 40;

const { listen, emit } = createSignal<PresenceCursor>();
let listeners = 0;

export const screenCursor: CursorFeed = {
  subscribe(listener) {
    listeners++;
    const leave = listen(listener);
    return () => {
      listeners--;
      leave();
    };
  },
};

let last: Point | undefined;
let pointedAt: Element | undefined;
let ringed: Element | undefined;
let ringTimer: ReturnType<typeof setTimeout> | undefined;

/** Nobody sees it glide in a hidden window, where timers take their time. */
export const isStill = () => document.hidden || isMotionReduced();

/** Moves the ring, or takes it away. It goes by itself, unless something is asked about it. */
export function ring(element: Element | undefined, stays = false) {
  clearTimeout(ringTimer);
  if (ringed !== element) ringed?.removeAttribute('data-agent-active');
  ringed = element;
  element?.setAttribute('data-agent-active', '');
  if (element && !stays) ringTimer = setTimeout(() => ring(undefined), RING_MS);
}

/** Resolves once the pointer has arrived, or at once where nobody sees it. */
export async function point(ref: string, touched: Element | undefined, signal: AbortSignal) {
  if (!listeners) return;
  const element = touched?.isConnected ? touched : elementOf(ref);
  if (!element) return;
  ring(element);
  const pause = async (ms: number) => {
    if (!isStill() && !signal.aborted) await new Promise((resolve) => setTimeout(resolve, ms));
  };
  if (pointedAt === element && !isOutside(element)) return pause(AGAIN_MS);

  if (isOutside(element)) await scrollTo(element, pause);
  const box = element.getBoundingClientRect();
  if (signal.aborted || !box.width || !box.height || isOutside(element)) return;

  const aside = box.width < NARROW_PX ? box.width / 2 : Math.min(AIM_PX, box.width * 0.3);
  const target = {
    x: (box.left + aside) / innerWidth,
    y: (box.top + box.height * 0.55) / innerHeight,
  };
  if (!isStill()) await glide(target, pause, signal);
  if (signal.aborted) return;
  send(target);
  pointedAt = element;
  await pause(ARRIVE_MS);
}

async function glide(target: Point, pause: (ms: number) => Promise<void>, signal: AbortSignal) {
  const start = last ?? {
    x: Math.min(1, target.x + 0.06),
    y: Math.min(1, target.y + 0.1),
  };
  for (let frame = 0; frame < MOVE_FRAMES && !signal.aborted; frame++) {
    const part = 1 - (1 - frame / MOVE_FRAMES) ** 3;
    send({
      x: start.x + (target.x - start.x) * part,
      y: start.y + (target.y - start.y) * part,
    });
    await pause(GLIDE_MS / MOVE_FRAMES);
  }
}

function send(place: Point) {
  last = place;
  emit({ id: 'bot', name: callerName(), bot: true, ...place, at: performance.now() });
}

async function scrollTo(element: Element, pause: (ms: number) => Promise<void>) {
  const behavior = isStill() ? 'instant' : 'smooth';
  element.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior });
  if (isStill()) return;
  let before = element.getBoundingClientRect();
  for (let tick = 0; tick < SCROLL_TICKS; tick++) {
    await pause(SCROLL_TICK_MS);
    const now = element.getBoundingClientRect();
    if (now.top === before.top && now.left === before.left && !isOutside(element)) return;
    before = now;
  }
}

function isOutside(element: Element) {
  const { top, bottom, left, right } = element.getBoundingClientRect();
  return bottom <= 0 || top >= innerHeight || right <= 0 || left >= innerWidth;
}
