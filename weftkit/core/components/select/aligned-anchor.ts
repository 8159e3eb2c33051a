/** Lays the chosen option over the trigger, where the window has room for the list around it. */
import type { Anchor } from '#weftkit/core/foundation/platform/anchor.ts';
import { layoutBox, scaleOf } from '#weftkit/core/foundation/platform/layout.ts';

// The list keeps clear of the window's edges.
const MARGIN_PX = 8;

export function createAlignedAnchor({
  trigger,
  option,
  isTouched,
}: {
  trigger(): HTMLElement | undefined;
  /** The first chosen option. */
  option(): HTMLElement | undefined;
  /** Under a finger, the option would be hidden. */
  isTouched(): boolean;
}) {
  /** From the top of the list to the middle of the option, the same for as long as it's open. */
  let offset: number | undefined;

  return {
    forget() {
      offset = undefined;
    },
    anchor(content: HTMLElement): Anchor | undefined {
      const control = trigger();
      const chosen = option();
      if (!control || !chosen || isTouched()) return undefined;
      offset ??= offsetOf(chosen, content);

      const box = control.getBoundingClientRect();
      const top = box.top + box.height / 2 - offset;
      const { clientHeight } = content.ownerDocument.documentElement;
      const bottom = top + content.offsetHeight;
      if (top < MARGIN_PX || bottom > clientHeight - MARGIN_PX) return undefined;
      const at = new DOMRect(box.left, top, box.width, 0);
      return { getBoundingClientRect: () => at };
    },
  };
}

function offsetOf(option: HTMLElement, content: HTMLElement) {
  centre(option, content);
  const box = option.getBoundingClientRect();
  const { top } = content.getBoundingClientRect();
  return (box.top + box.height / 2 - top) / scaleOf(content);
}

/** In the middle of a list that scrolls, an option has the best chance of room on both sides. */
function centre(option: HTMLElement, content: HTMLElement) {
  for (let at = option.parentElement; at && content.contains(at); at = at.parentElement) {
    const { overflowY } = getComputedStyle(at);
    if (overflowY !== 'auto' && overflowY !== 'scroll') continue;
    const { top, height } = layoutBox(option, at);
    at.scrollTop = top + height / 2 - at.clientHeight / 2;
    return;
  }
}
