/**
 * Keeps an element's children out of the page until `shown`. Gives the end, which puts them back.
 *
 * A live region speaks what enters it, not what it held from the start.
 */
export function stashContent(
  element: HTMLElement,
  shown: () => boolean,
  subscribe: (listener: () => void) => () => void,
) {
  const stash = element.ownerDocument.createDocumentFragment();
  const update = () => {
    const [from, to] = shown() ? [stash, element] : [element, stash];
    if (from.hasChildNodes()) to.append(...from.childNodes);
  };
  update();
  const leave = subscribe(update);
  return () => {
    leave();
    element.append(stash);
  };
}
