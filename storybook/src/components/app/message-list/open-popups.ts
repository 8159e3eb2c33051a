/** Popups that stand at the rows of a conversation. */
import { ROW } from '#storybook/src/components/app/message-list/list-rows.ts';

const MARK = 'data-popup-open';

/** What a popup or a card is open at, and the attributes that tell of it. */
export const OPEN = [
  '[aria-haspopup][aria-expanded="true"]',
  '[data-slot="hover-card-trigger"][data-open]',
  `[${MARK}]`,
].join();
export const OPEN_CHANGES = ['aria-expanded', 'data-open', MARK];

/** For a popup that all rows share: none of theirs opens it, and none would tell. Gives the end. */
export function markOpen(element: Element) {
  const row = element.closest(`[${ROW}]`);
  row?.setAttribute(MARK, '');
  return () => row?.removeAttribute(MARK);
}
