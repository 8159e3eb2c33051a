/**
 * Remembers where the focus was when a popup opened, and brings it back there.
 *
 * What the popup opened from may be gone by then: then it goes to whatever that was opened from, or to
 * who stands in its place.
 */
import { restoreFocus } from '#weftkit/core/foundation/kernel/modality.ts';
import { activeElement, hasNoFocus } from '#weftkit/core/foundation/platform/composed.ts';
import {
  type Caret,
  caretIn,
  putCaret,
  resolveTarget,
  takesFocus,
  usable,
} from '#weftkit/core/foundation/popups/focus/focus-state.ts';
import { neighbourOf, type Path, pathOf } from '#weftkit/core/foundation/popups/focus/neighbour.ts';
import type { Layer } from '#weftkit/core/foundation/popups/layers/layer.ts';
import {
  findLayer,
  lastClosed,
  modalAround,
} from '#weftkit/core/foundation/popups/layers/layers.ts';
import type { Target } from '#weftkit/core/foundation/popups/popup/popup-types.ts';

type Accepts = (element: HTMLElement) => boolean;

/** What was known when a popup closed; it may open again before the focus returns. */
type Memory = {
  readonly upstream: (() => HTMLElement | undefined) | undefined;
  readonly caret: Caret | undefined;
};

export function createFocusMemory({
  trigger,
  returnTrigger,
}: {
  /** The trigger that the popup belongs to now, and the one that it opened from. */
  trigger(): HTMLElement | undefined;
  returnTrigger(): HTMLElement | undefined;
}) {
  let opener: HTMLElement | undefined;
  /** Whose neighbours count once the opener is gone: not a menu's item, but what its menu opened from. */
  let origin: HTMLElement | undefined;
  let modal: Layer | undefined;
  let upstream: Memory['upstream'];
  let caret: Caret | undefined;
  let path: Path = [];
  let withoutTrigger = false;
  let searching = false;

  function* chain(popup: Element, strict: boolean, from = upstream) {
    const first = returnTrigger();
    if (!withoutTrigger) yield first;
    yield opener;
    yield from?.();
    if (withoutTrigger) yield first;
    yield neighbourOf(path, popup, strict);
    yield trigger();
  }

  return {
    /** Notes the focus, before the popup takes it. What is just being pressed is about to have it. */
    record(doc: Document, pressed?: HTMLElement) {
      const focused = pressed ?? (hasNoFocus(doc) ? null : activeElement(doc));
      opener = focused instanceof HTMLElement ? focused : undefined;
      caret = opener && caretIn(opener);
      const around = opener && findLayer(opener);
      const closed = lastClosed();
      origin = (around ? undefined : closed) ?? opener;
      path = pathOf(origin);
      modal = modalAround(around);
      // What has just closed may have stood in a dialog that stays open, whose way back leads out.
      const inside = around?.freezes && closed && around.el.contains(closed);
      upstream = around && !inside ? () => around.returnTarget() : () => closed;
    },
    hasOpener: () => opener !== undefined,
    /** The modal popup that held the focus, itself or through one that was opened from it. */
    modal: () => modal,
    /** Whether it opened from nothing that another popup holds, or just held. */
    isLoose: () =>
      opener !== undefined &&
      !findLayer(opener) &&
      !lastClosed() &&
      !returnTrigger()?.contains(opener),
    /** The trigger had no part in the opening, so the focus goes elsewhere first. */
    skipTrigger(skips: boolean) {
      withoutTrigger = skips;
    },
    /** Notes what stands around the place to return to, if that is still there. */
    trace() {
      const first = returnTrigger();
      // In an area that menus open in, what had the focus is the nearer place.
      const isAround = !first || path.some(({ node }) => node === first);
      const place = isAround ? origin : first;
      if (place?.isConnected) path = pathOf(place);
    },

    /** Where the focus would go. */
    target(popup: Element, accepts: Accepts = takesFocus, strict = false) {
      // Popups that opened from each other must not ask in circles.
      if (searching) return undefined;
      searching = true;
      try {
        for (const element of chain(popup, strict)) {
          if (element && accepts(element)) return element;
        }
        return undefined;
      } finally {
        searching = false;
      }
    },

    /** Hands out what is only good for one return. */
    take(): Memory {
      const memory = { upstream, caret };
      caret = undefined;
      return memory;
    },

    /**
     * Moves the focus back, and tells whether there was a place for it. `setting` comes before everything
     * that is remembered.
     */
    giveBack(
      popup: HTMLElement,
      memory: Memory,
      { setting = 'trigger', strict = false }: { setting?: Target | undefined; strict?: boolean },
    ) {
      if (setting === 'none') return true;
      const doc = popup.ownerDocument;
      const takes = (element: HTMLElement | undefined) => {
        if (!element || !usable(element) || popup.contains(element)) return false;
        const place = element === opener && memory.caret && (caretIn(element) ?? memory.caret);
        restoreFocus(element);
        if (activeElement(doc) !== element) return false;
        if (place) putCaret(place);
        return true;
      };
      if (setting !== 'trigger' && takes(resolveTarget(setting, doc))) return true;
      for (const element of chain(popup, strict, memory.upstream)) if (takes(element)) return true;
      return false;
    },
  };
}
