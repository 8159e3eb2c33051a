/**
 * The text of a row that isn't drawn, where only the browser's own search finds it.
 *
 * A drawn row may borrow the text itself, so that the search marks it where a person sees it.
 */
export type HiddenCopy = ReturnType<typeof createHiddenCopy>;

export const hideUntilFound = (element: Element) => element.setAttribute('hidden', 'until-found');

export function createHiddenCopy(key: string) {
  const element = document.createElement('div');
  element.ariaHidden = 'true';
  hideUntilFound(element);
  let pieces: readonly string[] = [];
  let texts: Text[] = [];
  /** What keeps the last word of each piece from the first of the next. */
  let spaces: Text[] = [];

  function fill(next: readonly string[]) {
    texts = next.map((piece) => new Text(piece));
    spaces = next.slice(1).map(() => new Text(' '));
    element.replaceChildren();
    for (const [part, text] of texts.entries()) element.append(text, spaces[part] ?? '');
  }

  return {
    key,
    element,
    /** The index of its row, which changes when others join in front. */
    row: -1,
    /** Takes the texts that the row shows in different places. Tells whether it has to borrow again. */
    update(next: readonly string[]): boolean {
      const before = pieces;
      pieces = next;
      if (next.length !== before.length) {
        fill(next);
        return true;
      }
      next.forEach((piece, part) => {
        const text = texts[part];
        if (text && before[part] !== piece) text.data = piece;
      });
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
    /** Takes back what another row has pushed out of the place that borrowed it. */
    collect() {
      for (const [part, text] of texts.entries()) {
        if (!text.parentNode) element.insertBefore(text, spaces[part] ?? null);
      }
    },
  };
}
