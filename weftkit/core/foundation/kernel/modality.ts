/**
 * Which input the person uses: for focus rings, for opening on focus, and for the source that
 * changes carry.
 *
 * The document's own listeners see an event before any component does.
 */
import {
  type InputSource,
  resolveSource,
  withSource,
} from '#weftkit/core/foundation/kernel/details.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { watchHeldKeys } from '#weftkit/core/foundation/kernel/held-keys.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { watchSecondClicks } from '#weftkit/core/foundation/kernel/second-clicks.ts';

type Modality = 'keyboard' | 'pointer';
type PointerSource = 'mouse' | 'touch' | 'pen' | 'virtual';

// A hand resting on the mouse moves it by a pixel or two.
const JITTER_PX = 2;
const MODIFIER_KEYS = new Set(['Meta', 'Control', 'Alt', 'Shift']);

let modality: Modality = 'pointer';
let lastPointer: PointerSource = 'mouse';
let pressedInThisTask = false;
let activatedByKey: EventTarget | undefined;
let kitMovesFocus = false;
let windowLeft = false;
let installed = false;
let scheduled = false;

/** Starts to listen, once, when the page's own scripts have run. */
export function trackInput() {
  if (scheduled || typeof document === 'undefined') return;
  scheduled = true;
  queueMicrotask(install);
}

/** The source of an event, or of what the person uses now. */
export function sourceOf(event?: Event): InputSource {
  install();
  if (!event) return modality === 'keyboard' ? 'keyboard' : lastPointer;
  if (!event.isTrusted) return 'programmatic';
  if ('key' in event) return 'keyboard';
  if ('touches' in event) return 'touch';
  if (event.type === 'click' && 'detail' in event) {
    if (event.detail) return lastPointer;
    return activates(targetOf(event)) ? 'keyboard' : 'virtual';
  }
  // A released mouse looks like one that never pressed.
  if (event.type === 'pointerup') return lastPointer;
  if (event instanceof PointerEvent && event.pointerType) return pointerOf(event);
  return 'button' in event ? lastPointer : sourceOf();
}

/** The source of a change, which its reason may settle alone. */
export function changeSource(reason: string, event?: Event): InputSource {
  return resolveSource(reason, event ? sourceOf(event) : undefined);
}

/** How a change learns its source. Asking for it starts the tracking that the answer rests on. */
export function inputSource() {
  trackInput();
  return changeSource;
}

/** Clicks for a key that the browser doesn't turn into a click: by itself, a script's click names nobody. */
export function clickByKey(event: Event, element: HTMLElement) {
  if (event.isTrusted) withSource('keyboard', () => element.click());
  else element.click();
}

/** Whether the person, not the kit or the window's return, brought the focus by keyboard. */
export function isFocusFromKeyboard() {
  install();
  return modality === 'keyboard' && !kitMovesFocus && !windowLeft;
}

/** Focuses without scrolling, and without counting as the person's own move. */
export function moveFocus(element: HTMLElement) {
  install();
  const outer = kitMovesFocus;
  kitMovesFocus = true;
  try {
    element.focus({ preventScroll: true });
  } finally {
    kitMovesFocus = outer;
  }
}

/** Gives the focus back to where it was. */
export const restoreFocus = moveFocus;

export function modalityOf(opener: string): Modality {
  return opener === 'pointer' || opener === 'touch' ? 'pointer' : 'keyboard';
}

/**
 * Keeps `data-modality` on an element, so that its looks can follow what the person uses inside it.
 * `keys` gives further elements whose keys count.
 */
export function trackModality(
  element: HTMLElement,
  initial: Modality,
  keys: () => Iterable<HTMLElement> = () => [],
) {
  let last: { x: number; y: number } | undefined;
  const write = (next: Modality) => {
    if (element.dataset.modality !== next) element.dataset.modality = next;
  };
  const onKey = (event: KeyboardEvent) => {
    if (!MODIFIER_KEYS.has(event.key) && !event.metaKey && !event.ctrlKey) write('keyboard');
  };
  const releases = [
    ...[element, ...keys()].map((target) => on(target, 'keydown', onKey, true)),
    on(element, 'pointerdown', () => write('pointer')),
    on(element, 'pointermove', ({ clientX: x, clientY: y }) => {
      const moved = !last || Math.hypot(x - last.x, y - last.y) > JITTER_PX;
      if (!moved) return;
      // The first move tells only where the pointer rests.
      if (last) write('pointer');
      last = { x, y };
    }),
    () => delete element.dataset.modality,
  ];
  write(initial);

  return joinReleases(releases);
}

function install() {
  if (installed || typeof document === 'undefined') return;
  installed = true;
  scheduled = true;
  const capture = { capture: true, passive: true };
  on(document, 'keydown', noteKey, capture);
  on(document, 'keyup', noteActivation, capture);
  on(document, 'pointerdown', notePress, capture);
  on(document, 'touchstart', notePress, capture);
  on(window, 'blur', (event) => {
    if (event.target === window) windowLeft = true;
  });
  // Last, since the repeats that it takes away still tell what the person uses.
  watchHeldKeys(document);
  watchSecondClicks(document);
}

function noteKey(event: KeyboardEvent) {
  noteActivation(event);
  windowLeft = false;
  const command = event.metaKey || event.ctrlKey || event.altKey;
  if (event.key === 'Tab' || (!MODIFIER_KEYS.has(event.key) && !command)) modality = 'keyboard';
}

function noteActivation(event: KeyboardEvent) {
  if (event.key !== 'Enter' && event.key !== ' ') return;
  activatedByKey = targetOf(event);
  setTimeout(() => {
    activatedByKey = undefined;
  });
}

function notePress(event: PointerEvent | TouchEvent) {
  modality = 'pointer';
  windowLeft = false;
  if (event instanceof PointerEvent) {
    lastPointer = pointerOf(event);
    pressedInThisTask = true;
    setTimeout(() => {
      pressedInThisTask = false;
    });
  } else if (!pressedInThisTask) {
    lastPointer = 'touch';
  }
}

function pointerOf(event: PointerEvent): PointerSource {
  if (isSynthetic(event)) return 'virtual';
  return event.pointerType === 'touch' || event.pointerType === 'pen' ? event.pointerType : 'mouse';
}

/** Screen readers press with a pointer that has no size, or with a mouse that never clicked. */
function isSynthetic(event: PointerEvent) {
  if (event.type === 'pointermove') return false;
  const { width, height, pressure, detail, pointerType } = event;
  return (
    (width === 0 && height === 0 && pressure === 0) ||
    (width === 1 && height === 1 && pressure === 0 && detail === 0 && pointerType === 'mouse')
  );
}

function activates(target: EventTarget | undefined) {
  return (
    activatedByKey instanceof Node && target instanceof Node && activatedByKey.contains(target)
  );
}

/** Outside a shadow root, an event names the host for what lies inside. */
const targetOf = (event: Event) => event.composedPath()[0];
