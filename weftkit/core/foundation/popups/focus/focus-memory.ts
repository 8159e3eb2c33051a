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

/** Where a popup opened. Its layer keeps it too, since others may return to what that returns to. */
export type Place = {
  readonly opener?: HTMLElement | undefined;
  /** Whose neighbours count once the opener is gone: not a menu's item, but what its menu opened from. */
  readonly origin?: HTMLElement | undefined;
  readonly modal?: Layer | undefined;
  readonly upstream?: () => HTMLElement | undefined;
  readonly caret?: Caret | undefined;
  /** What stands around the place to return to. */
  path: Path;
};

export function createFocusMemory({
  trigger,
  returnTrigger,
}: {
  /** The trigger that the popup belongs to now, and the one that it opened from. */
  trigger(): HTMLElement | undefined;
  returnTrigger(): HTMLElement | undefined;
}) {
  let place: Place = { path: [] };
  let withoutTrigger = false;
  let searching = false;

  function* chain(popup: Element, { opener, upstream, path }: Place, strict: boolean) {
    const first = returnTrigger();
    if (!withoutTrigger) yield first;
    yield opener;
    yield upstream?.();
    if (withoutTrigger) yield first;
    yield neighbourOf(path, popup, strict);
    yield trigger();
  }

  return {
    /** Notes the focus, before the popup takes it. What is just being pressed is about to have it. */
    record(doc: Document, pressed?: HTMLElement) {
      const focused = pressed ?? (hasNoFocus(doc) ? null : activeElement(doc));
      const opener = focused instanceof HTMLElement ? focused : undefined;
      const around = opener && findLayer(opener);
      const closed = lastClosed();
      const origin = (around ? undefined : closed) ?? opener;
      // What has just closed may have stood in a dialog that stays open, whose way back leads out.
      const inside = around?.freezes && closed && around.el.contains(closed);
      place = {
        opener,
        origin,
        modal: modalAround(around),
        upstream: around && !inside ? () => around.returnTarget() : () => closed,
        caret: opener && caretIn(opener),
        path: pathOf(origin),
      };
    },
    place: () => place,
    /** Whether it opened from nothing that another popup holds, or just held. */
    isLoose: () =>
      place.opener !== undefined &&
      !findLayer(place.opener) &&
      !lastClosed() &&
      !returnTrigger()?.contains(place.opener),
    /** The trigger had no part in the opening, so the focus goes elsewhere first. */
    skipTrigger(skips: boolean) {
      withoutTrigger = skips;
    },
    /** Notes what stands around the place to return to, if that is still there. */
    trace() {
      const first = returnTrigger();
      // In an area that menus open in, what had the focus is the nearer place.
      const isAround = !first || place.path.some(({ node }) => node === first);
      const target = isAround ? place.origin : first;
      if (target?.isConnected) place.path = pathOf(target);
    },

    /** Where the focus would go from a popup that opened at `from`. */
    target(popup: Element, from: Place, accepts: Accepts = takesFocus) {
      // Popups that opened from each other must not ask in circles.
      if (searching) return undefined;
      searching = true;
      try {
        for (const element of chain(popup, from, false)) {
          if (element && accepts(element)) return element;
        }
        return undefined;
      } finally {
        searching = false;
      }
    },

    /** Hands out the place, which is good for one return: a closed popup must not hold on to the page. */
    take(): Place {
      const taken = place;
      place = { path: [] };
      return taken;
    },

    /**
     * Moves the focus back, and tells whether there was a place for it. `setting` comes before everything
     * that is remembered.
     */
    giveBack(
      popup: HTMLElement,
      from: Place,
      { setting = 'trigger', strict = false }: { setting?: Target | undefined; strict?: boolean },
    ) {
      if (setting === 'none') return true;
      const doc = popup.ownerDocument;
      const takes = (element: HTMLElement | undefined) => {
        if (!element || !usable(element) || popup.contains(element)) return false;
        const caret = element === from.opener && from.caret && (caretIn(element) ?? from.caret);
        restoreFocus(element);
        if (activeElement(doc) !== element) return false;
        if (caret) putCaret(caret);
        return true;
      };
      if (setting !== 'trigger' && takes(resolveTarget(setting, doc))) return true;
      for (const element of chain(popup, from, strict)) if (takes(element)) return true;
      return false;
    },
  };
}
