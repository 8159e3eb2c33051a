/** A long list of options as rows, of which only those near the view are drawn. */
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import {
  isGroup,
  isSeparator,
  type ListData,
  type ListItem,
  toListItem,
} from '#weftkit/core/foundation/lists/engine/list-data.ts';
import type { ListboxEngine } from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import { joinScroller } from '#weftkit/core/foundation/lists/long-list/scroll-partners.ts';
import { createVirtualizer } from '#weftkit/core/foundation/lists/virtualizer.ts';
import { layoutBox } from '#weftkit/core/foundation/platform/layout.ts';

/** Lists of fewer options are drawn whole. */
export const WHOLE_UP_TO = 300;

// What a row of text mostly measures. The real sizes count as soon as rows are drawn.
const ROW_PX = 32;

export type OptionRow = {
  readonly key: string;
  /** The index of the group that it belongs to. */
  readonly group?: number | undefined;
} & (
  | { readonly type: 'option'; readonly item: ListItem; readonly index: number }
  | { readonly type: 'label'; readonly label: string }
  | { readonly type: 'separator' }
);

/** The list that the rows belong to. */
export type RowsOwner = {
  readonly instance: {
    get(): { readonly highlighted: string | null };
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

export const isLong = (items: ListData) => {
  let count = 0;
  for (const entry of items) count += isGroup(entry) ? entry.items.length : 1;
  return count > WHOLE_UP_TO;
};

export type OptionRows = {
  readonly rows: readonly OptionRow[];
  /** The label that most likely takes the most room. */
  readonly longest: string;
};

export function optionRows(items: ListData, keyOf: (value: unknown) => string): OptionRows {
  const rows: OptionRow[] = [];
  let longest = '';
  let index = 0;
  const add = (entry: string | ListItem, group?: number) => {
    const item = toListItem(entry);
    if (item.label.length > longest.length) longest = item.label;
    rows.push({ type: 'option', key: keyOf(item.value), item, index: index++, group });
  };
  for (const [place, entry] of items.entries()) {
    if (isSeparator(entry)) {
      rows.push({ type: 'separator', key: `\0separator-${place}` });
    } else if (isGroup(entry)) {
      const { label } = entry;
      if (label) rows.push({ type: 'label', key: `\0label-${place}`, label, group: place });
      for (const item of entry.items) add(item, place);
    } else {
      add(entry);
    }
  }
  return { rows, longest };
}

/** Draws the rows near the view, and always those that are highlighted and chosen. */
export function createOptionRows({ instance, api }: RowsOwner) {
  let rows: readonly OptionRow[] = [];
  /** Those that the virtualizer has read. */
  let known: readonly OptionRow[] | undefined;
  let margin = 0;
  let rowPx = ROW_PX;
  /** Whether the list begins with something else, as the answer to another search does. */
  let isAnother = false;
  const rowOf = (key: string | null | undefined) =>
    typeof key === 'string' ? rows.findIndex((row) => row.key === key) : -1;

  const virtualizer = createVirtualizer({
    count: () => rows.length,
    key: (index) => rows[index]?.key,
    estimate: () => rowPx,
    keep: () => [rowOf(instance.get().highlighted), rowOf(api.internal.serialized?.()[0])],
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
      const measure = () => {
        margin = layoutBox(place, scroller).top;
      };
      let { highlighted } = instance.get();
      const follow = () => {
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
      const releases = [instance.subscribe(follow), partners.leave];
      const release = joinReleases(releases);
      let connected = true;
      // A popup shows only once all of its parts are bound, and has no size before.
      queueMicrotask(() => {
        if (!connected) return;
        measure();
        known = rows;
        // Most rows look like the first ones, so the view is filled at once.
        const first = rows.find(({ type }) => type === 'option');
        const height = first && api.internal.listbox.element(first.key)?.offsetHeight;
        if (height && height !== rowPx) {
          rowPx = height;
          virtualizer.refresh();
        }
        releases.push(virtualizer.connect(scroller));
      });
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
