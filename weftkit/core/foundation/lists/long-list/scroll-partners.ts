/**
 * What moves one scroller together: the virtualizer draws the rows in view, the log stays at the end.
 *
 * The scroller's own event tells of a move only in the next frame, which would show a gap until then.
 */
type ScrollPartner = {
  /**
   * Another one has just moved the scroller: to show something else when `jumped`, or else to keep in
   * place what shows.
   */
  readonly moved: (jumped: boolean) => void;
  /**
   * The rows lie anew. `known` tells how much the list has grown by what is no news: rows that were
   * only estimated, and those that joined in front.
   */
  readonly laidOut?: (known: number) => void;
  /** Rows are about to join above, though not in front of all: what tells of loading stays first. */
  readonly prepends?: () => void;
  /** Keeps the line being read in its place, so that nobody else has to. */
  readonly holds?: boolean;
  /** Rows that join in front are not to move what is read. */
  readonly isLog?: boolean;
};

const partners = new WeakMap<Element, Set<ScrollPartner>>();

/** Gives the others on the same scroller, now and later, and the way to leave them. */
export function joinScroller(scroller: Element, self: ScrollPartner) {
  const all = partners.get(scroller) ?? new Set<ScrollPartner>();
  partners.set(scroller, all.add(self));
  return {
    others: () => [...all].filter((partner) => partner !== self),
    leave: () => {
      all.delete(self);
    },
  };
}
