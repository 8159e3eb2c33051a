import { ROW } from '#storybook/src/components/app/message-list/list-rows.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import {
  movedBy,
  type ReadText,
  textBelow,
} from '#weftkit/core/foundation/lists/long-list/read-text.ts';

/**
 * The text in the middle of the view, held where its reader sees it while rows come and go.
 *
 * The published list knows rows by their numbers alone. One that joins between two others moves all
 * below it, and while older ones join it measures from the end, where rows may only be estimated.
 */
export function createReadRow() {
  let scroller: HTMLElement | undefined;
  /** A jump led elsewhere, and nobody has moved since: the list may still be on its way there. */
  let jumping = false;
  let read: { row: Element; top: number; text: ReadText } | undefined;

  function note() {
    read = undefined;
    if (jumping || !scroller) return;
    const { top, height } = scroller.getBoundingClientRect();
    const rows = [...scroller.querySelectorAll(`[${ROW}]`)];
    const row = rows.find((each) => each.getBoundingClientRect().bottom > top + height / 2);
    if (row) read = { row, top: row.getBoundingClientRect().top, text: textBelow(row, top) };
  }

  return {
    connect(element: HTMLElement) {
      scroller = element;
      const stay = () => {
        jumping = false;
      };
      const inputs = ['wheel', 'touchmove', 'pointerdown', 'keydown'] as const;
      return joinReleases([
        on(element, 'scroll', note, { passive: true }),
        ...inputs.map((input) => on(element, input, stay, { passive: true })),
      ]);
    },

    /** Right before other rows are there. */
    hold: note,

    /** The view goes elsewhere. */
    release() {
      jumping = true;
      read = undefined;
    },

    /** Once rows have been measured or have moved. */
    restore() {
      if (!scroller || !read?.row.isConnected) return;
      const { row, top, text } = read;
      // Its header may have gone: it stands under the one of a row that has joined.
      const moved = row.getBoundingClientRect().top - top + (movedBy(text, row) ?? 0);
      if (Math.abs(moved) >= 1) scroller.scrollTop += moved;
    },
  };
}
