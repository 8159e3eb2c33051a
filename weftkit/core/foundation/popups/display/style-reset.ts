import { whenKept } from '#weftkit/core/foundation/kernel/lifecycle.ts';
import {
  prepareReset,
  resetPopoverStyles,
} from '#weftkit/core/foundation/popups/display/popover-reset.ts';
import type { StyleReset } from '#weftkit/core/foundation/popups/popup/popup-core.ts';

const selectorsOf = (dataSlot: string) => `[data-slot="${dataSlot}"]`;

/** By content slot, so that each list is the same one every time. */
const lists = new Map<string, readonly string[]>();

/** Keeps the browser's looks of popovers away from a component's content and backdrop. */
export const styleReset: StyleReset = {
  prepare(name, contentSlot) {
    const slot = `${name}-${contentSlot}`;
    const selectors = lists.get(slot) ?? [selectorsOf(slot), selectorsOf(`${name}-backdrop`)];
    lists.set(slot, selectors);
    whenKept(() => prepareReset(selectors));
  },
  bind(element) {
    const { slot } = element.dataset;
    if (slot) resetPopoverStyles(element.ownerDocument, [selectorsOf(slot)]);
  },
};
