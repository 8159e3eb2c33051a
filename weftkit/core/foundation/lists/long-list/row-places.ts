/**
 * Where each row of a long list begins. Rows that were never drawn count with their estimate.
 *
 * Sizes belong to keys, since rows change their index whenever others join in front. Beside them they
 * are kept by index, and the places only up to the last one that somebody asked for: a row that changes
 * its size while the list scrolls costs no walk through all others.
 */
import { firstIndex } from '#common/first-index.ts';

type RowSource = {
  readonly count: () => number;
  readonly estimate: (index: number) => number;
  readonly key?: ((index: number) => string | undefined) | undefined;
};

export function createRowPlaces(source: RowSource) {
  const measured = new Map<string, number>();
  let keys: string[] = [];
  let sizes: number[] = [];
  let starts: number[] = [];
  /** So many of the starts hold. */
  let known = 0;
  let total = 0;

  function know(upTo: number) {
    const last = Math.min(upTo, sizes.length - 1);
    for (; known <= last; known++) {
      starts[known] = known ? (starts[known - 1] ?? 0) + (sizes[known - 1] ?? 0) : 0;
    }
  }

  const startOf = (index: number) => {
    know(index);
    return starts[index] ?? total;
  };
  const endOf = (index: number) => startOf(index) + (sizes[index] ?? 0);

  return {
    count: () => keys.length,
    total: () => total,
    /** Most rows stay where they were, which is looked at first. */
    indexOf: (key: string, was: number) => (keys[was] === key ? was : keys.indexOf(key)),
    keyOf: (index: number) => keys[index] ?? String(index),
    sizeOf: (index: number) => sizes[index] ?? 0,
    startOf,
    endOf,

    /** Reads the rows again, but for so many first ones that stay as they are. */
    read(stays = 0) {
      const count = source.count();
      const from = Math.min(stays, count, keys.length);
      total = from && endOf(from - 1);
      keys = keys.slice(0, from);
      sizes = sizes.slice(0, from);
      starts = starts.slice(0, from);
      for (let index = from; index < count; index++) {
        const key = source.key?.(index) ?? String(index);
        const size = measured.get(key) ?? source.estimate(index);
        keys.push(key);
        sizes.push(size);
        starts.push(total);
        total += size;
      }
      known = count;
    },

    isMeasured: (index: number) => measured.has(keys[index] ?? ''),

    /** Gives how much the row has grown. */
    resize(index: number, size: number) {
      const before = sizes[index];
      if (before === undefined) return 0;
      measured.set(keys[index] ?? '', size);
      sizes[index] = size;
      total += size - before;
      if (size !== before) known = Math.min(known, index + 1);
      return size - before;
    },

    forget: () => measured.clear(),

    /** The first row that ends beyond the offset, or the last one. */
    rowAt(offset: number) {
      const last = sizes.length - 1;
      while (known <= last && (known === 0 || endOf(known - 1) <= offset)) know(known);
      return firstIndex(Math.max(0, known - 1), (index) => endOf(index) > offset);
    },
  };
}
