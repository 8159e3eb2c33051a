/** What a log shows: its rows, and the boxes around them. */

/** The rows, however many single boxes stand around them. */
export const rowsOf = (scroller: Element) => contentOf(parentOfRows(scroller));

/**
 * Tells whenever the content may have changed its size. Gives the end.
 *
 * `skipsRows` is for a list that tells of its rows itself: they come and go with each turn of the wheel.
 */
export function watchContent(scroller: Element, skipsRows: () => boolean, listener: () => void) {
  if (typeof ResizeObserver === 'undefined') return () => {};
  const sizes = new ResizeObserver(listener);
  const children = new MutationObserver((changes) => {
    const parent = parentOfRows(scroller);
    if (skipsRows() && parent !== scroller && changes.every(({ target }) => target === parent)) {
      return;
    }
    watch();
    listener();
  });
  let sized: readonly Element[] = [];

  function watch() {
    const next = contentOf(scroller);
    for (const element of sized) if (!next.includes(element)) sizes.unobserve(element);
    for (const element of next)
      if (!sized.includes(element)) sizes.observe(element, { box: 'border-box' });
    sized = next;
    children.disconnect();
    for (let at: Element | null = parentOfRows(scroller); at; at = at.parentElement) {
      children.observe(at, { childList: true });
      if (at === scroller) break;
    }
  }
  sizes.observe(scroller);
  watch();

  return () => {
    sizes.disconnect();
    children.disconnect();
  };
}

function parentOfRows(scroller: Element) {
  let parent = scroller;
  let children = contentOf(parent);
  while (children.length === 1 && children[0]?.childElementCount) {
    parent = children[0];
    children = contentOf(parent);
  }
  return parent;
}

/** Without the layers in which the browser's search finds rows. */
const contentOf = (parent: Element) =>
  Array.from(parent.children).filter((child) => !child.hasAttribute('data-findable-layer'));
