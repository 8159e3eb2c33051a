/**
 * Panels that open and close in place.
 *
 * Styles can't animate to a height that the content decides, so the panel measures it for them. What
 * is closed may stay in reach of the browser's own search.
 */
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';
import {
  animateIn,
  animateOut,
  skipEntrance,
  writeOpen,
} from '#weftkit/core/foundation/motion/transitions.ts';
import { activeElement, composedContains } from '#weftkit/core/foundation/platform/composed.ts';

const FINDABLE = 'until-found';

type Findable = {
  shown(): boolean;
  /** Whether the browser's search looks into it while it isn't shown. */
  findable(): boolean;
  /** The search found something in it. */
  reveal(event: Event): void;
};

export type Panel = {
  isOpen(): boolean;
  /** Whether it's closed, but still to be seen. */
  isExiting(): boolean;
  isFindable(): boolean;
  /** How it opens: with the page, at once, or for people to watch. */
  opening(): 'mount' | 'instant' | 'animate';
  /** Hands its size to the styles. */
  size(height: string, width: string): void;
  reveal(event: Event): void;
  trigger(): HTMLElement | undefined;
  subscribe(listener: () => void): () => void;
  /** It has finished opening or closing. */
  settled(open: boolean): void;
  /** It can leave the page. */
  exited(): void;
};

export function hiddenAttrs(shown: boolean, findable: boolean): Attributes {
  if (shown) return { hidden: undefined };
  return { hidden: findable ? FINDABLE : '' };
}

export const supportsHiddenUntilFound = () =>
  typeof document !== 'undefined' && !!document.body && 'onbeforematch' in document.body;

/** Keeps what is closed in reach of the search. Frameworks know only a plain `hidden`. */
export function bindFindable(element: HTMLElement, { shown, findable, reveal }: Findable) {
  const check = () => {
    if (shown()) return;
    const hidden = element.getAttribute('hidden');
    if (findable() ? hidden !== FINDABLE : hidden === FINDABLE) {
      element.setAttribute('hidden', findable() ? FINDABLE : '');
    }
  };
  const writes = new MutationObserver(check);
  writes.observe(element, { attributeFilter: ['hidden'] });
  const leave = on(element, 'beforematch', reveal);
  check();
  return {
    check,
    release() {
      writes.disconnect();
      leave();
    },
  };
}

export function bindPanel(element: HTMLElement, panel: Panel) {
  let open = panel.isOpen();
  let stop = () => {};

  const finishAnimations = () => {
    skipEntrance(element);
    panel.size('auto', 'auto');
  };

  const show = () => {
    stop();
    // Whoever renders the panel may have shown it before its state did, and got it hidden again.
    element.removeAttribute('hidden');
    writeOpen(element, true);
    const opening = panel.opening();
    if (opening === 'mount') {
      const frame = requestAnimationFrame(finishAnimations);
      stop = () => cancelAnimationFrame(frame);
    } else if (opening === 'instant') {
      finishAnimations();
      panel.settled(true);
    } else {
      stop = animateIn(element, () => {
        panel.size('auto', 'auto');
        panel.settled(true);
      });
      panel.size(`${element.scrollHeight}px`, `${element.scrollWidth}px`);
    }
  };

  const hide = () => {
    stop();
    if (composedContains(element, activeElement(element.ownerDocument))) {
      panel.trigger()?.focus({ preventScroll: true });
    }
    if (!panel.isExiting()) {
      panel.size('0px', '0px');
      panel.settled(false);
      return;
    }
    writeOpen(element, false);
    const { height, width } = getComputedStyle(element);
    panel.size(height, width);
    // The styles are to start from this size, so it has to count before they change it.
    element.getBoundingClientRect();
    stop = animateOut(element, () => {
      panel.size('0px', '0px');
      panel.exited();
      panel.settled(false);
    });
  };

  const findable = bindFindable(element, {
    shown: () => panel.isOpen() || panel.isExiting(),
    findable: panel.isFindable,
    reveal: panel.reveal,
  });
  if (open) show();
  else panel.size('0px', '0px');
  const leave = panel.subscribe(() => {
    findable.check();
    if (panel.isOpen() === open) return;
    open = !open;
    if (open) show();
    else hide();
  });

  return () => {
    leave();
    findable.release();
    stop();
  };
}
