import { on } from '#weftkit/core/foundation/kernel/events.ts';
import {
  FOCUSED_BY_PRESS,
  focusIsLost,
  usable,
} from '#weftkit/core/foundation/popups/focus/focus-state.ts';
import { neighbourOf, type Path, pathOf } from '#weftkit/core/foundation/popups/focus/neighbour.ts';

const held = new WeakSet<Element>();

/**
 * Gives the focus to the next row when the one that had it goes, as when somebody unmutes one place after
 * the other. After the last one, `rest` takes it: the page itself, if nothing else is told. What was
 * disabled only while it was busy gets it back.
 */
export function holdFocus(
  page: HTMLElement | null,
  rest: () => HTMLElement | null | undefined = () => page,
): (() => void) | undefined {
  if (!page) return;
  held.add(page);
  let path: Path = [];
  let timer: ReturnType<typeof setTimeout> | undefined;
  const ends = [
    on(page, 'focusin', ({ target }) => {
      path = pathOf(target instanceof Element ? target : undefined);
    }),
    // Whoever presses beside everything wants it nowhere.
    on(page.ownerDocument, 'pointerdown', ({ target }) => {
      if (target instanceof Element && !target.closest(FOCUSED_BY_PRESS)) path = [];
    }),
  ];

  function giveBack(had: Element) {
    // What is closing has given it back already.
    if (!page || !usable(page) || !focusIsLost()) return;
    // A page within this one gives it to its own.
    const isWithin = (node: Element) => node !== page && page.contains(node) && usable(node);
    if (path.some(({ node }) => held.has(node) && isWithin(node))) return;
    const next = had.isConnected ? had : neighbourOf(path);
    // Before the next one takes it, and is watched in its turn.
    path = [];
    (next instanceof HTMLElement && page.contains(next) ? next : rest())?.focus();
  }
  const watcher = new MutationObserver((changes) => {
    const had = path[0]?.node;
    if (!had) return;
    const isBack = () =>
      changes.some(({ type, target }) => type === 'attributes' && target === had) &&
      !had.matches(':disabled');
    if (had.isConnected && !isBack()) return;
    clearTimeout(timer);
    // Whoever took it away may have a better place for the focus.
    timer = setTimeout(giveBack, 0, had);
  });
  watcher.observe(page, { childList: true, subtree: true, attributeFilter: ['disabled'] });
  return () => {
    for (const end of ends) end();
    watcher.disconnect();
    clearTimeout(timer);
  };
}
