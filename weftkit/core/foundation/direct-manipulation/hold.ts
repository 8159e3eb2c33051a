import { afterRest } from '#weftkit/core/foundation/drag-and-drop/after-rest.ts';
import { isFreePress } from '#weftkit/core/foundation/drag-and-drop/drag.ts';
import { swallowNextClick } from '#weftkit/core/foundation/drag-and-drop/swallow-click.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { clickByKey } from '#weftkit/core/foundation/kernel/modality.ts';
import { inOwnLayer } from '#weftkit/core/foundation/kernel/own-layer.ts';
import { setStyle } from '#weftkit/core/foundation/kernel/styles.ts';

export type HoldInput = 'mouse' | 'touch' | 'pen' | 'keyboard';

/** The press that a hold began with. */
export type HoldPress = { readonly event: PointerEvent | KeyboardEvent; readonly input: HoldInput };

type HoldEnd = {
  readonly event: Event;
  readonly input: HoldInput;
  readonly held: boolean;
  readonly canceled: boolean;
};

export type HoldOptions = {
  readonly delay?: number;
  /** How far the pointer may wander, in pixels, before the hold is reached. */
  readonly tolerance?: number;
  readonly keys?: readonly string[];
  /** Milliseconds from one hold to the next; none holds once. */
  readonly repeat?: number;
  readonly disabled?: () => boolean;
  /** False refuses the press. */
  readonly onPress?: (press: HoldPress) => boolean | undefined;
  /** False ends the repetition. */
  readonly onHold?: (press: HoldPress & { readonly count: number }) => boolean | undefined;
  readonly onEnd?: (end: HoldEnd) => void;
};

/**
 * Tells a press that lasts from a tap, which stays the element's click.
 *
 * For styles, the element carries "--hold-delay" and `data-holding` meanwhile, then `data-held` too.
 */
export function bindHold(element: HTMLElement, options: HoldOptions) {
  const { delay = 500, tolerance = 10, keys = [' ', 'Enter'], repeat, disabled, onHold } = options;
  const doc = element.ownerDocument;
  let press: HoldPress | undefined;
  let count = 0;
  let stopWaiting = () => {};
  const releases: (() => void)[] = [];
  const release = joinReleases(releases);

  function begin(next: HoldPress) {
    if (press || disabled?.() || options.onPress?.(next) === false) return false;
    press = next;
    count = 0;
    stopWaiting = afterRest(hold, delay);
    element.dataset.holding = '';
    releases.push(
      // All that the element holds inherits it, which is a whole conversation at times.
      setStyle(element, '--hold-delay', `${delay}ms`),
      on(doc, 'keydown', cancelByKey, true),
      on(element, 'blur', cancel),
      on(window, 'blur', (event) => event.target === window && cancel(event)),
    );
    return true;
  }

  function hold() {
    if (!press || disabled?.()) return;
    count++;
    element.dataset.held = '';
    const goesOn = onHold?.({ ...press, count }) !== false;
    // The hold itself may have ended the press.
    if (goesOn && releases.length && repeat !== undefined) stopWaiting = afterRest(hold, repeat);
  }

  function stop() {
    stopWaiting();
    press = undefined;
    release();
    delete element.dataset.holding;
    delete element.dataset.held;
  }

  function end(event: Event, canceled = false) {
    if (!press) return;
    const { event: down, input } = press;
    const held = count > 0;
    stop();
    if (down instanceof PointerEvent) {
      const released = event instanceof PointerEvent && !event.buttons;
      const clicks = !held && !canceled;
      if (!clicks && event.type !== 'pointercancel') {
        swallowNextClick(doc, !released, down.pointerId);
      }
    } else if (canceled && element.matches(':focus')) {
      swallowKey(element, down.key);
    }
    options.onEnd?.({ event, input, held, canceled });
    // The press took the key from the browser, which would have clicked.
    if (input === 'keyboard' && !held && !canceled) clickByKey(event, element);
  }

  const cancel = (event: Event) => end(event, true);

  function cancelByKey(event: KeyboardEvent) {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    event.stopPropagation();
    cancel(event);
  }

  function pressPointer(down: PointerEvent) {
    const { clientX, clientY, pointerId, pointerType } = down;
    if (!isFreePress(down) || !inOwnLayer(element, down)) return;
    const input = pointerType === 'touch' || pointerType === 'pen' ? pointerType : 'mouse';
    if (!begin({ event: down, input })) return;
    const isMine = (event: PointerEvent) => event.pointerId === pointerId;
    releases.push(
      on(doc, 'pointermove', (event) => {
        if (!isMine(event)) return;
        const distance = Math.hypot(event.clientX - clientX, event.clientY - clientY);
        if (input === 'mouse' && !event.buttons) end(event);
        else if (!count && distance > tolerance) cancel(event);
      }),
      on(doc, 'pointerup', (event) => isMine(event) && end(event)),
      on(doc, 'pointercancel', (event) => isMine(event) && cancel(event)),
      // A long touch would open the browser's own menu.
      on(doc, 'contextmenu', (event) => input !== 'mouse' && event.preventDefault()),
    );
  }

  function pressKey(event: KeyboardEvent) {
    const { key, altKey, ctrlKey, metaKey } = event;
    if (event.target !== element || !keys.includes(key) || event.defaultPrevented) return;
    if (press?.input === 'keyboard') {
      event.preventDefault();
      return;
    }
    if (event.repeat || altKey || ctrlKey || metaKey) return;
    if (!begin({ event, input: 'keyboard' })) return;
    event.preventDefault();
    releases.push(
      on(element, 'keyup', (up) => {
        if (up.key !== key) return;
        up.preventDefault();
        end(up);
      }),
    );
  }

  return joinReleases([
    stop,
    setStyle(element, '-webkit-touch-callout', 'none'),
    on(element, 'pointerdown', pressPointer),
    on(element, 'keydown', pressKey),
  ]);
}

/** Takes what a key still does when its press was called off: it repeats, and then goes up. */
function swallowKey(element: HTMLElement, key: string) {
  const releases: (() => void)[] = [];
  const stop = joinReleases(releases);
  const swallow = (event: KeyboardEvent) => {
    if (event.key !== key) return;
    const isNewPress = event.type === 'keydown' && !event.repeat;
    if (!isNewPress) event.preventDefault();
    if (isNewPress || event.type === 'keyup') stop();
  };
  releases.push(
    on(element, 'keydown', swallow, true),
    on(element, 'keyup', swallow, true),
    on(element, 'blur', stop),
  );
}
