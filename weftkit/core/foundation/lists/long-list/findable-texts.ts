/**
 * The places in drawn rows that show the text by which the browser's search finds the row.
 *
 * With the findable layer they borrow the very text that it hides, so that a match is marked there.
 */
import type { Findable } from '#weftkit/core/foundation/lists/findable/findable.ts';

type Source = {
  readonly count: () => number;
  readonly pieces: (index: number) => readonly string[];
  readonly findable: () => Findable | undefined;
};

export function createFindableTexts({ count, pieces, findable }: Source) {
  const slots = new Map<number, ({ readonly element: HTMLElement } | undefined)[]>();

  function write(index: number) {
    if (findable()) {
      findable()?.adopt(index);
      return;
    }
    if (index >= count()) return;
    const texts = pieces(index);
    for (const [part, slot] of slots.get(index)?.entries() ?? []) {
      const text = texts[part] ?? '';
      if (slot && slot.element.textContent !== text) slot.element.textContent = text;
    }
  }

  function take(index: number, part: number) {
    const places = slots.get(index);
    const slot = places?.[part];
    if (!places || !slot) return;
    places[part] = undefined;
    if (!places.some(Boolean)) slots.delete(index);
    findable()?.restore(index, part, slot.element);
  }

  return {
    slots,
    show(index: number, element: HTMLElement | null | undefined, part = 0) {
      if (!element) return () => {};
      const slot = { element };
      const places = slots.get(index) ?? [];
      places[part] = slot;
      slots.set(index, places);
      write(index);
      return () => {
        // A row that is rendered again hands its new place over before it takes the old one back.
        queueMicrotask(() => {
          if (slots.get(index)?.[part] === slot) take(index, part);
        });
      };
    },
    write() {
      if (!findable()) for (const index of slots.keys()) write(index);
    },
    /** Lets go of rows that aren't drawn any more. */
    release(drawn: ReadonlySet<number>) {
      for (const [index, places] of [...slots]) {
        if (drawn.has(index)) continue;
        for (const part of places.keys()) take(index, part);
      }
    },
  };
}
