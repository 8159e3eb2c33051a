/**
 * The text of a row that isn't drawn, where only the browser's own search finds it.
 *
 * A drawn row may borrow the text itself, so that the search marks it where a person sees it.
 */
export type HiddenCopy = ReturnType<typeof createHiddenCopy>;

export const hideUntilFound = (element: Element) => element.setAttribute('hidden', 'until-found');

/** `pieces` are the texts that the row shows in different places. */
export function createHiddenCopy(pieces: readonly string[]) {
  const element = document.createElement('div');
  element.ariaHidden = 'true';
  hideUntilFound(element);
  let texts: Text[] = [];
  /** What keeps the last word of each piece from the first of the next. */
  let spaces: Text[] = [];

  function fill(next: readonly string[]) {
    texts = next.map((piece) => new Text(piece));
    spaces = next.slice(1).map(() => new Text(' '));
    element.replaceChildren();
    for (const [part, text] of texts.entries()) element.append(text, spaces[part] ?? '');
  }
  fill(pieces);

  return {
    element,
    /** Tells whether the row has to borrow its texts again. */
    update(next: readonly string[]): boolean {
      if (next.length !== texts.length) {
        fill(next);
        return true;
      }
      for (const [part, text] of texts.entries()) {
        const piece = next[part] ?? '';
        if (text.data !== piece) text.data = piece;
      }
      return false;
    },
    lend(part: number, place: Element) {
      const text = texts[part];
      if (text && text.parentNode !== place) place.replaceChildren(text);
    },
    takeBack(part: number, place: Element) {
      const text = texts[part];
      if (text?.parentNode === place) element.insertBefore(text, spaces[part] ?? null);
    },
  };
}
