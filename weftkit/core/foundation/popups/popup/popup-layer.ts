/**
 * The engine under every popup: it shows the content, and moves the focus in and back.
 *
 * The state's `open` leads, whoever writes it. The content may come and go by itself meanwhile, since a
 * UI framework renders it when it likes.
 */
import { restoreFocus, trackInput } from '#weftkit/core/foundation/kernel/modality.ts';
import { animateOut, writeOpen } from '#weftkit/core/foundation/motion/transitions.ts';
import { hasNoFocus } from '#weftkit/core/foundation/platform/composed.ts';
import { registerPopupElement } from '#weftkit/core/foundation/popups/display/popup-elements.ts';
import { type Showing, showPopup } from '#weftkit/core/foundation/popups/display/showing.ts';
import {
  enterFocus,
  entryOf,
  holdsFocus,
} from '#weftkit/core/foundation/popups/focus/focus-entry.ts';
import { createFocusMemory } from '#weftkit/core/foundation/popups/focus/focus-memory.ts';
import { returnFocus } from '#weftkit/core/foundation/popups/focus/focus-return.ts';
import { focusIsLost, usable } from '#weftkit/core/foundation/popups/focus/focus-state.ts';
import { isWriting } from '#weftkit/core/foundation/popups/focus/kept-writing.ts';
import {
  enterTab,
  flowTab,
  passTab,
  trapTab,
} from '#weftkit/core/foundation/popups/focus/tab-keys.ts';
import {
  activeLayers,
  layerContains,
  markClosed,
} from '#weftkit/core/foundation/popups/layers/layers.ts';
import { escapeLayer } from '#weftkit/core/foundation/popups/layers/push-layer.ts';
import { resolveBehavior } from '#weftkit/core/foundation/popups/popup/behavior.ts';
import type { PopupLayer } from '#weftkit/core/foundation/popups/popup/popup-core.ts';
import type {
  FocusReturn,
  Opener,
  PopupBinding,
  PopupCloseResult,
  PopupLayerOptions,
} from '#weftkit/core/foundation/popups/popup/popup-types.ts';

/** One for all: a function made inside an exit would hold on to all that the exit knows. */
const nothing = () => {};

type Bound = { readonly element: HTMLElement; readonly binding: PopupBinding };

/**
 * Content is shown only when two things have come together, in either order: the state says
 * `mounted`, and an element is bound. `begin` shows what is bound already, and `bind` shows an
 * element that comes later. `open` here is the last state that was dealt with, and the other
 * variables belong to the current opening.
 */
export function createPopupLayer(options: PopupLayerOptions): PopupLayer {
  const { store, trigger } = options;
  const behavior = resolveBehavior(options.preset, options.behavior);
  const memory = createFocusMemory({
    trigger,
    returnTrigger: options.returnTrigger ?? trigger,
  });
  // Asked anew each time, since the modal setting may change while the popup is open.
  const tabMode = () =>
    typeof behavior.tab === 'function' ? behavior.tab(options.modal()) : behavior.tab;

  let { open } = store.get();
  // A popup that is open from the start never goes through `begin`, so its starting values are set
  // here.
  let opener: Opener = open ? 'initial' : 'imperative';
  /** The event that it opened by, as far as the focus goes. */
  let openedBy: string | undefined;
  let wantsFocus = open && behavior.focusOnMount;
  let isEntering = false;
  // Where the focus goes on the next close. It's set through `returnFocus`, and falls back to true
  // with every open and close.
  let mode: FocusReturn = true;
  let bound: Bound | undefined;
  let showing: Showing | undefined;
  let cancelExit = nothing;
  let observer: (open: boolean) => PopupCloseResult | undefined = () => undefined;
  memory.skipTrigger(open);

  store.subscribe(() => {
    const { open: now } = store.get();
    // Other writes to the store, such as `mounted`, end here. `open` has to be updated before
    // `begin` and `end` run, as both write to the store themselves and would otherwise be called
    // again.
    if (now === open) return;
    open = now;
    if (now) begin();
    else end();
  });

  function begin() {
    observer(true);
    options.onOpenChange?.(true);
    // It may reopen in the middle of its exit. An exit left running would set `mounted` to false
    // on a popup that is open again.
    cancelExit();
    for (const part of showing?.parts ?? []) writeOpen(part, true);
    wantsFocus = true;
    isEntering = true;
    mode = true;
    if (typeof document !== 'undefined') {
      // During `pointerdown` the pressed trigger doesn't have the focus yet, so it's named here.
      memory.record(document, openedBy === 'pointerdown' ? trigger() : undefined);
      memory.skipTrigger(opener === 'imperative' || (openedBy === 'keydown' && memory.isLoose()));
    }
    store.set({ mounted: true });
    // Without a document nothing is ever shown that could report the end of the entrance, so it
    // counts as entered at once.
    if (bound) show(bound);
    else if (typeof document === 'undefined') entered();
  }

  function end() {
    const returns = behavior.movesFocus && mode;
    mode = true;
    wantsFocus = false;
    isEntering = false;
    opener = 'imperative';
    openedBy = undefined;
    const closed = observer(false);
    const place = memory.take();
    const current = showing;
    // No content is shown, so there is no exit to wait for and no focus to return.
    if (!current) {
      options.onOpenChange?.(false, closed);
      store.set({ mounted: false });
      options.onOpenChangeComplete?.(false, closed);
      return;
    }

    const { element, parts, layer } = current;
    current.release();
    markClosed(layer.returnTarget());
    // Asked before the listeners and the exit, since either may take the content out of the page,
    // and the focus with it.
    const heldFocus = holdsFocusOf(current);
    const setting = options.finalFocus?.();
    options.onOpenChange?.(false, closed);
    current.onClose?.();
    exit(parts, () => {
      store.set({ mounted: false });
      hide();
      options.onOpenChangeComplete?.(false, closed);
    });
    if (!returns || !heldFocus) return;
    returnFocus(returns, element, (keepsCaret) => {
      const caret = keepsCaret ? place.caret : undefined;
      if (memory.giveBack(element, { ...place, caret }, { setting })) return;
      // Keys must not go past a popup that is still open.
      if (layer.parent?.active) restoreFocus(layer.parent.el);
    });
  }

  /** Calls `done` when all exits are over. */
  function exit(parts: readonly HTMLElement[], done: () => void) {
    // Counted in full before the first exit starts. With two parts, one that ends at once leaves 1
    // running, so `done` still waits for the other.
    let running = parts.length;
    const cancels: (() => void)[] = [];
    cancelExit = () => {
      cancelExit = nothing;
      for (const cancel of cancels) cancel();
    };
    for (const part of parts) {
      writeOpen(part, false);
      cancels.push(
        animateOut(part, () => {
          running--;
          if (running) return;
          cancelExit = nothing;
          done();
        }),
      );
    }
  }

  function show({ element, binding }: Bound) {
    hide();
    // Only a popup open from the start can come here with no opener recorded. Focus that is
    // already inside says nothing about where it came from.
    if (!memory.place().opener && opener === 'initial' && !holdsFocus(element)) {
      memory.record(element.ownerDocument);
    }
    trackInput();
    showing = showPopup(element, binding, {
      options,
      behavior,
      memory,
      tabMode,
      showAgain() {
        if (bound) show(bound);
      },
      onEntered: entered,
      onFocusLost() {
        wantsFocus = true;
        moveFocusIn();
      },
    });
    // Content that is replaced while open may have had the focus. A popup that traps it takes it
    // again.
    if (open && tabMode() === 'trap' && focusIsLost()) wantsFocus = true;
    queueFocus();
  }

  function hide() {
    const shown = showing;
    showing = undefined;
    shown?.detach();
  }

  function entered() {
    // Content can be shown several times in one opening, but only the first entrance is reported,
    // and none after a close.
    if (!isEntering) return;
    isEntering = false;
    options.onOpenChangeComplete?.(true);
  }

  function queueFocus() {
    if (openedBy !== 'pointerdown') {
      queueMicrotask(() => moveFocusIn());
      return;
    }
    // The browser focuses what is pressed only after the event.
    requestAnimationFrame(() => {
      // The press may have put the focus on something inside, and it stays there.
      if (showing && holdsFocus(showing.element)) wantsFocus = false;
      moveFocusIn();
    });
  }

  function moveFocusIn(find = bound?.binding.initialFocus) {
    if (!wantsFocus || !showing || !open || !behavior.movesFocus) return;
    // Used up even if the focus then stays where it is, so showing the content again doesn't move
    // it later.
    wantsFocus = false;
    if (isWriting()) return;
    const { element, layer } = showing;
    // A popup inside this one may have opened along with it. One beside it can't be used any more.
    const isTaken = activeLayers().some(
      ({ el, order }) => order > layer.order && usable(el) && holdsFocus(el),
    );
    if (isTaken) return;
    const target = entryOf(opener, element, behavior.focusOnMount, find);
    if (target) enterFocus(element, target, () => open);
  }

  function holdsFocusOf({ element, layer }: Showing) {
    const doc = element.ownerDocument;
    const focused = doc.activeElement;
    // Focus that is nowhere counts as the popup's, since nobody else would lose it. Focus on the
    // trigger doesn't: it's already back.
    if (hasNoFocus(doc) || !focused || holdsFocus(element)) return true;
    return layerContains(layer, focused) && !trigger()?.contains(focused);
  }

  /** Somebody took the content away while the popup was open. */
  function lose({ element }: Bound, shown: Showing) {
    const heldFocus = open && behavior.movesFocus && holdsFocusOf(shown);
    const setting = options.finalFocus?.();
    hide();
    if (!heldFocus) return;
    markClosed(shown.layer.returnTarget());
    // A UI framework may only be replacing or moving the element. By the microtask, new content
    // may be bound, or the old one back in the page.
    queueMicrotask(() => {
      if (bound || element.isConnected || !focusIsLost()) return;
      memory.giveBack(element, memory.place(), { setting, strict: true });
    });
  }

  return {
    bind(element, binding) {
      const own = { element, binding };
      const unregister = registerPopupElement(element);
      let here = true;
      const start = () => {
        if (!here || !element.isConnected) return;
        bound = own;
        if (store.get().mounted) show(own);
      };
      // An element may be bound before it's put into the page. If it still isn't there in the
      // microtask, or was released by then, nothing is shown.
      if (element.isConnected) start();
      else queueMicrotask(start);
      return () => {
        if (!here) return;
        here = false;
        unregister();
        // New content may be bound before the old one is released. The old release must then leave
        // `bound` alone.
        if (bound === own) bound = undefined;
        if (showing?.element === element) lose(own, showing);
      };
    },
    backdrop: (element) => showing?.addBackdrop(element) ?? (() => {}),

    keydown(event) {
      if (!showing) return;
      const { element, layer } = showing;
      if (event.key === 'Escape') escapeLayer(layer, event);
      if (event.key !== 'Tab') return;
      const tab = tabMode();
      if (tab === 'trap') {
        trapTab(event, element);
        return;
      }
      // Tab itself moves the focus on, so this close must not send it back.
      if (tab === 'close') options.close({ reason: 'focus-out', event, focus: false });
      // What was opened at a place, and from no trigger, stands after whatever had the focus there.
      else if (tab === 'flow') flowTab(event, layer, trigger() ?? layer.returnTarget());
      if (!event.defaultPrevented) passTab(event, layer, tab === 'close');
    },
    triggerKeydown(event) {
      const enters = event.key === 'Tab' && !event.shiftKey && open && tabMode() === 'flow';
      if (enters && showing) enterTab(event, showing.element);
    },

    // Has to come before `open` is written, as `begin` reads both. An event of type "pointerdown"
    // makes the focus wait for a frame, any other only for a microtask.
    opening(by, event) {
      opener = by;
      openedBy = event?.type;
    },
    opener: () => opener,
    observe(listener) {
      observer = listener;
    },
    requestClose: (reason, event) => options.close({ reason, event, focus: true }),
    returnFocus(next) {
      mode = next;
    },
    initialFocus: moveFocusIn,
    place: () => showing?.place(),
    checkPlacement: () => showing?.follow(),
    updateModal: () => showing?.updateModal(),
    layer: () => showing?.layer,
    // Still the content during its exit, since `showing` is cleared only after that.
    element: () => showing?.element,
  };
}
