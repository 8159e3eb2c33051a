/** Which popups a press outside them closes, and whether the page still hears of it. */

import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { pressedScrollbar } from '#weftkit/core/foundation/platform/scrollbar.ts';
import type { Layer } from '#weftkit/core/foundation/popups/layers/layer.ts';
import {
  inPersistentLayer,
  layerContains,
  layers,
} from '#weftkit/core/foundation/popups/layers/layers.ts';

/** Where a press began. */
type Press = { readonly target: Node; readonly x: number; readonly y: number };

// A finger that moved further scrolled, and pressed nothing.
const TAP_PX = 10;

const CAPTURE = { capture: true };

/** Closes popups by the presses outside them, until the release. */
export function watchPresses(view: Window) {
  /** The click that ends a press which only closed a popup is nobody's. */
  let swallowClick = false;
  let touch: Press | undefined;
  /** Waits for its end, since a press that ends inside is a drag. */
  let pending: (Press & { readonly layer: Layer }) | undefined;
  /** Ended outside. Its click tells whether it's the second of a double click. */
  let ended: Press | undefined;

  const consume = (event: Event) => {
    event.preventDefault();
    swallowClick = true;
  };

  const onDown = (event: PointerEvent) => {
    swallowClick = false;
    const press = pressOf(event);
    if (!press) return;
    if (event.pointerType === 'touch') {
      touch = press;
      return;
    }
    touch = undefined;
    pending = undefined;
    ended = undefined;
    // Scrolling the page closes nothing.
    if (pressedScrollbar(event, press.target)) return;

    const { dismissed, consumed } = plan(press, event);
    const top = dismissed[0];
    // Other buttons close no dialog, but the browser would give them the focus all the same.
    if (consumed) consume(event);
    if (top?.outsidePress === 'click') {
      if (event.button === 0) pending = { ...press, layer: top };
      return;
    }
    for (const layer of dismissed) layer.onOutsidePress?.(event);
  };

  const onUp = (event: PointerEvent) => {
    const press = pending;
    pending = undefined;
    const end = pressOf(event);
    if (!press?.layer.active || !end || layerContains(press.layer, end.target, event)) return;
    ended = press;
  };

  const onClick = (event: MouseEvent) => {
    // A key or a screen reader that clicks has nothing to do with the press before.
    const swallowed = swallowClick && event.detail !== 0;
    swallowClick = false;
    const outside = ended;
    ended = undefined;
    if (outside && event.detail !== 0) dismiss(outside, event);
    if (swallowed) {
      stop(event);
      return;
    }
    // What was touched may show something else by now, as a button does with its icon.
    const press = touch?.target.isConnected === false ? pressOf(event) : touch;
    touch = undefined;
    if (!press || Math.hypot(event.clientX - press.x, event.clientY - press.y) > TAP_PX) return;
    if (dismiss(press, event)) stop(event);
  };

  const ends = [on(view, 'pointerdown', onDown, CAPTURE), on(view, 'pointerup', onUp, CAPTURE)];
  const endClicks = on(view, 'click', onClick, CAPTURE);
  return () => {
    for (const end of ends.splice(0)) end();
    if (!swallowClick) {
      endClicks();
      return;
    }
    // The press that closed the last popup is still to be followed by its click.
    const last = [on(view, 'pointerdown', finish, CAPTURE), on(view, 'click', finish, CAPTURE)];
    function finish() {
      endClicks();
      for (const end of last) end();
    }
  };
}

/** Closes what a click ends outside of. Tells whether the click stays with that. */
function dismiss(press: Press, event: MouseEvent) {
  const { dismissed, consumed } = plan(press, event);
  // The first of two clicks has opened the dialog, and the second must not close it.
  const isSecond = event.detail > 1 && dismissed[0]?.outsidePress === 'click';
  if (!isSecond) for (const layer of dismissed) layer.onOutsidePress?.(event);
  return consumed;
}

/** The layers that a press closes, from the top down, and whether it stays with them. */
function plan({ target, x, y }: Press, event: Event) {
  const dismissed: Layer[] = [];
  let consumed = false;
  if (inPersistentLayer(target)) return { dismissed, consumed };

  for (const layer of layers.stack.toReversed()) {
    if (!layer.active && !layer.exiting) continue;
    if (layerContains(layer, target, event)) break;
    if (layer.active) {
      dismissed.push(layer);
      consumed ||= layer.modal;
      if (layer.shield) break;
    } else if (layer.modal && !belongsToOpen(layer)) {
      // Pressing again while it goes must not reach what it covered.
      consumed ||= layer.overBackdrop(x, y);
      break;
    }
  }
  return { dismissed, consumed };
}

/**
 * Whether a popup leaves alone while the one around it stays, as a submenu does by a key. A press would
 * have closed both, so the next one is meant for the other.
 */
const belongsToOpen = ({ parent }: Layer) => !!parent?.active && !parent.shield;

function pressOf(event: MouseEvent): Press | undefined {
  const target = event.composedPath()[0];
  return target instanceof Node ? { target, x: event.clientX, y: event.clientY } : undefined;
}

function stop(event: Event) {
  event.preventDefault();
  event.stopPropagation();
}
