/** Popups that stand at the rows of a conversation. */
import { ROW } from '#storybook/src/components/app/message-list/list-rows.ts';
import type { StickToBottom } from '#weftkit/core/foundation/lists/stick-to-bottom.ts';

const MARK = 'data-popup-open';

/** What a popup is open at, and the attributes that tell of it. */
export const OPEN = `[aria-haspopup][aria-expanded="true"], [${MARK}]`;
export const OPEN_CHANGES = ['aria-expanded', MARK];

/** For a popup that all rows share: none of theirs opens it, and none would tell. Gives the end. */
export function markOpen(element: Element) {
  const row = element.closest(`[${ROW}]`);
  row?.setAttribute(MARK, '');
  return () => row?.removeAttribute(MARK);
}

/** Whoever picks something at a row would lose it to those who write meanwhile. Gives the end. */
export function holdWhileOpen(scroller: Element, log: StickToBottom) {
  let resume: (() => void) | undefined;
  const changes = new MutationObserver(() => {
    const isOpen = scroller.querySelector(OPEN) !== null;
    if (isOpen === !!resume) return;
    if (isOpen) {
      resume = log.pause();
    } else {
      resume?.();
      resume = undefined;
    }
    watch();
  });
  const watch = () =>
    changes.observe(scroller, {
      subtree: true,
      attributeFilter: OPEN_CHANGES,
      // Its row may be deleted meanwhile. At other times rows come and go with each turn of the wheel.
      childList: !!resume,
    });
  watch();
  return () => {
    changes.disconnect();
    resume?.();
  };
}
