/** The elements of the rows that are drawn now, and what the page tells of their sizes. */
import { layoutSize } from '#weftkit/core/foundation/platform/layout.ts';

export type RowSize = {
  readonly index: number;
  readonly element: HTMLElement;
  readonly size: number;
};

type DrawnOptions = {
  readonly horizontal: () => boolean;
  readonly onSizes: (sizes: readonly RowSize[]) => void;
};

export function createDrawnRows({ horizontal, onSizes }: DrawnOptions) {
  const elements = new Map<number, HTMLElement>();
  const indexes = new Map<Element, number>();
  const leaving = new Set<Element>();
  let observer: ResizeObserver | undefined;

  const observe = (entries: readonly ResizeObserverEntry[]) =>
    onSizes(
      entries.flatMap(({ target, borderBoxSize: [box] }) => {
        const index = indexes.get(target);
        if (index === undefined || !box || !(target instanceof HTMLElement)) return [];
        return { index, element: target, size: horizontal() ? box.inlineSize : box.blockSize };
      }),
    );

  return {
    elements,

    /** Tells whether the element shows another row than before. */
    add(index: number, element: HTMLElement) {
      const before = indexes.get(element);
      if (before !== undefined && elements.get(before) === element) elements.delete(before);
      elements.set(index, element);
      leaving.delete(element);
      if (before === undefined) {
        observer ??= observeSizes(observe);
        observer?.observe(element);
      }
      indexes.set(element, index);
      return before !== index;
    },
    remove(index: number, element: HTMLElement) {
      if (indexes.get(element) !== index) return;
      if (elements.get(index) === element) elements.delete(index);
      leaving.add(element);
      // Components hand the same element over again each time they render.
      queueMicrotask(() => {
        if (!leaving.delete(element)) return;
        indexes.delete(element);
        observer?.unobserve(element);
      });
    },

    sizeOf(element: HTMLElement) {
      const { width, height } = layoutSize(element);
      return horizontal() ? width : height;
    },
    /** To the pixel, which is soon asked. */
    aboutSizeOf: (element: HTMLElement) =>
      horizontal() ? element.offsetWidth : element.offsetHeight,
  };
}

/** Nothing where the web view has no observers. */
export const observeSizes = (listener: ResizeObserverCallback) =>
  typeof ResizeObserver === 'undefined' ? undefined : new ResizeObserver(listener);
