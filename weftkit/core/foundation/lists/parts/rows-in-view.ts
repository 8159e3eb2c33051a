/** Which rows of a long list of options are drawn: those near the view, and those that matter elsewhere. */
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import type { ListboxEngine } from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import { joinScroller } from '#weftkit/core/foundation/lists/long-list/scroll-partners.ts';
import type { OptionRow } from '#weftkit/core/foundation/lists/parts/option-rows.ts';
import { createVirtualizer } from '#weftkit/core/foundation/lists/virtualizer.ts';
import { layoutBox } from '#weftkit/core/foundation/platform/layout.ts';

// What a row of text mostly measures. The real sizes count as soon as rows are drawn.
const ROW_PX = 32;

/** The list that the rows belong to. */
export type RowsOwner = {
  readonly instance: {
    get(): {
      readonly highlighted: string | null;
      readonly open?: boolean;
      /** The option that Tab reaches, where options take the focus. */
      readonly stop?: string | null;
    };
    subscribe(listener: () => void): () => void;
  };
  readonly api: {
    readonly internal: {
      readonly listbox: Pick<ListboxEngine, 'element'>;
      /** The keys of what is chosen, where something can be. */
      serialized?(): readonly string[];
    };
  };
};

/** Draws the rows near the view, and always those that are highlighted, chosen or the tab stop. */
export function createRowsInView({ instance, api }: RowsOwner) {
  let rows: readonly OptionRow[] = [];
  /** Those that the virtualizer has read. */
  let known: readonly OptionRow[] | undefined;
  let margin = 0;
  let rowPx = ROW_PX;
  /** Whether the list begins with something else, as the answer to another search does. */
  let isAnother = false;
  const rowOf = (key: string | null | undefined) =>
    typeof key === 'string' ? rows.findIndex((row) => row.key === key) : -1;

  const chosen = () => api.internal.serialized?.()[0];
  const virtualizer = createVirtualizer({
    count: () => rows.length,
    key: (index) => rows[index]?.key,
    estimate: () => rowPx,
    keep() {
      const { highlighted, stop } = instance.get();
      return [highlighted, stop, chosen()].map(rowOf);
    },
    get scrollMargin() {
      return margin;
    },
  });

  function show(next: readonly OptionRow[]) {
    isAnother ||= rows.length > 0 && rows[0]?.key !== next[0]?.key;
    rows = next;
  }

  return {
    virtualizer,
    rows: () => rows,
    show,

    /** `place` is the element that the rows stand in. Gives the end. */
    connect(place: HTMLElement) {
      const scroller = scrollerOf(place);
      const partners = joinScroller(scroller, { moved: () => {} });
      let connected = true;
      let started = false;
      let { highlighted } = instance.get();
      const follow = () => {
        if (!started) startSoon();
        const { highlighted: next } = instance.get();
        if (next === highlighted) return;
        highlighted = next;
        if (next !== null && !api.internal.listbox.element(next)?.isConnected) {
          virtualizer.scrollToIndex(rowOf(next));
        }
        // A row that is drawn already scrolls into view by itself, and the others have to follow.
        queueMicrotask(() => {
          for (const partner of partners.others()) partner.moved(true);
        });
      };
      const start = () => {
        margin = layoutBox(place, scroller).top;
        known = rows;
        // Most rows look like the first ones, so the view is filled at once.
        const first = rows.find(({ type }) => type === 'option');
        rowPx = (first && api.internal.listbox.element(first.key)?.offsetHeight) || rowPx;
        const wasScrolled = scroller.scrollTop > 0;
        virtualizer.refresh();
        releases.push(virtualizer.connect(scroller));
        if (!wasScrolled) return;
        // The option that the list had been scrolled to lies elsewhere by now.
        const { highlighted: at } = instance.get();
        virtualizer.scrollToIndex(rowOf(at ?? chosen()), { align: 'center' });
      };
      const releases = [instance.subscribe(follow), partners.leave];
      const release = joinReleases(releases);
      // The parts of a popup are there before it shows, maybe long before, and have no size until then.
      function startSoon() {
        queueMicrotask(() => {
          if (!connected || started || instance.get().open === false) return;
          started = true;
          start();
        });
      }
      startSoon();
      return () => {
        connected = false;
        release();
      };
    },

    /** After other rows were shown. */
    refresh(place: HTMLElement, next: readonly OptionRow[]) {
      show(next);
      if (!known || known === rows) return;
      known = rows;
      if (isAnother) scrollerOf(place).scrollTop = 0;
      isAnother = false;
      virtualizer.refresh();
    },
  };
}

function scrollerOf(place: HTMLElement): HTMLElement {
  for (let at = place.parentElement; at; at = at.parentElement) {
    const { overflowY } = getComputedStyle(at);
    if (overflowY === 'auto' || overflowY === 'scroll') return at;
  }
  return place.ownerDocument.documentElement;
}
