import { ROW } from '#storybook/src/components/app/message-list/list-rows.ts';
import { OPEN, OPEN_CHANGES } from '#storybook/src/components/app/message-list/open-popups.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';

/** The rows that somebody is busy with, by their keys. */
export type BusyRows = {
  readonly held: ReadonlySet<string>;
  /** The ends of a selection. */
  readonly selected: readonly [string, string] | undefined;
};

const NOTHING: BusyRows = { held: new Set(), selected: undefined };

/**
 * Follows which rows of a list hold the focus or an open popup, or lie in a selection: taken out of the
 * page, all of that would be lost. The list asks in every frame of a scroll, so it is looked up only
 * after something of it has changed.
 */
export function watchBusyRows(onChange = () => {}) {
  let scroller: HTMLElement | undefined;
  let known: BusyRows | undefined;

  function look(): BusyRows {
    if (!scroller) return NOTHING;
    const keyOf = (node: Node | null | undefined) => {
      const element = node instanceof Element ? node : node?.parentElement;
      const row = element?.closest(`[${ROW}]`);
      return row && scroller?.contains(row) ? row.getAttribute(ROW) : null;
    };
    const held = [activeElement(), ...scroller.querySelectorAll(OPEN)]
      .map(keyOf)
      .filter((key) => key !== null);
    const selection = getSelection();
    const isRange = selection && !selection.isCollapsed;
    const one = isRange && keyOf(selection.anchorNode);
    const other = isRange && keyOf(selection.focusNode);
    return { held: new Set(held), selected: one && other ? [one, other] : undefined };
  }

  return {
    get: () => (known ??= look()),

    connect(element: HTMLElement) {
      scroller = element;
      const forget = () => {
        known = undefined;
        onChange();
      };
      const popups = new MutationObserver(forget);
      popups.observe(element, { subtree: true, attributeFilter: OPEN_CHANGES });
      const { ownerDocument } = element;
      return joinReleases([
        on(ownerDocument, 'focusin', forget),
        on(ownerDocument, 'focusout', forget),
        on(ownerDocument, 'selectionchange', forget),
        () => {
          popups.disconnect();
          scroller = undefined;
          known = undefined;
        },
      ]);
    },
  };
}
