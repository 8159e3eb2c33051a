/** A popup's content from the moment it's shown until it's gone: one layer among the others. */
import { afterPaint } from '#weftkit/core/foundation/kernel/styles.ts';
import { animateIn } from '#weftkit/core/foundation/motion/transitions.ts';
import type { Placed } from '#weftkit/core/foundation/platform/anchor.ts';
import { activeElement, composedContains } from '#weftkit/core/foundation/platform/composed.ts';
import type { PopupPreset, TabMode } from '#weftkit/core/foundation/popups/behavior.ts';
import { watchClose } from '#weftkit/core/foundation/popups/close-watcher.ts';
import { watchDialogForms } from '#weftkit/core/foundation/popups/dialog-forms.ts';
import { watchFocusLoss } from '#weftkit/core/foundation/popups/focus-loss.ts';
import type { createFocusMemory } from '#weftkit/core/foundation/popups/focus-memory.ts';
import { FOCUSED_BY_PRESS, usable } from '#weftkit/core/foundation/popups/focus-state.ts';
import { guardFrames } from '#weftkit/core/foundation/popups/frame-guards.ts';
import { freezePage, keepUsable } from '#weftkit/core/foundation/popups/freeze.ts';
import type { Layer } from '#weftkit/core/foundation/popups/layer.ts';
import { activeLayers, findLayer } from '#weftkit/core/foundation/popups/layers.ts';
import type {
  FocusReturn,
  PopupBinding,
  PopupLayerOptions,
} from '#weftkit/core/foundation/popups/popup-types.ts';
import { pushLayer } from '#weftkit/core/foundation/popups/push-layer.ts';
import { hideFromTop, raise, showOnTop } from '#weftkit/core/foundation/popups/top-layer.ts';

export type Showing = ReturnType<typeof showPopup>;

type Context = {
  readonly options: PopupLayerOptions;
  readonly behavior: PopupPreset;
  readonly memory: ReturnType<typeof createFocusMemory>;
  readonly tabMode: () => TabMode;
  readonly onEntered: () => void;
  /** What had the focus can't have it any more. */
  readonly onFocusLost: () => void;
};

/**
 * Runs straight through: backdrop, host, placement, entrance, layer, then the watchers. Whatever
 * needs undoing lands in `cleanups`, which `detach` runs. Closing is merely requested from here
 * through `options.close`; whether the popup is open is read from the store.
 */
export function showPopup(element: HTMLElement, binding: PopupBinding, context: Context) {
  const { options, behavior, memory, tabMode } = context;
  const { store, trigger } = options;
  const isOpen = () => store.get().open;
  const host = binding.host?.() ?? element;
  const cleanups: unknown[] = [];
  // The content stays first and backdrops follow; `overBackdrop` and `raise` rely on that when
  // they skip the first entry.
  const parts = [element];

  const close = (reason: string, event: Event | undefined, focus: FocusReturn, rest = {}) =>
    options.close({ reason, event, focus, ...rest });

  const showPart = (part: HTMLElement) => {
    part.removeAttribute('hidden');
    if (!binding.inline) showOnTop(part);
  };
  // As long as the store still has the popup mounted, the part keeps its place in the top layer.
  const hidePart = (part: HTMLElement) => {
    if (!binding.inline && !store.get().mounted) hideFromTop(part);
  };
  const showBackdrop = (backdrop: HTMLElement) => {
    parts.push(backdrop);
    showPart(backdrop);
    const cancelEnter = animateIn(backdrop);
    return () => {
      cancelEnter();
      hidePart(backdrop);
    };
  };

  element.removeAttribute('hidden');
  const backdrop = binding.backdrop?.();
  // The browser stacks the top layer in the order of showing, so the backdrop has to come before
  // the host to lie beneath it.
  if (backdrop) cleanups.push(showBackdrop(backdrop));
  showPart(host);
  // Comes after showing, because a hidden element has no box to measure.
  const placed = place();
  cleanups.push(animateIn(element, context.onEntered));
  memory.trace();

  const layer = createLayer();
  cleanups.push(pushLayer(layer), options.onShow?.(layer), binding.onShow?.(layer));
  const freezer = createFreezer();
  freezer.update();
  cleanups.push(freezer.thaw, keepUsable(layer));
  if (behavior.dismissOnFocusLoss) {
    cleanups.push(
      watchFocusLoss(layer, (event) => {
        if (isOpen() && tabMode() === 'flow') close('focus-out', event, false);
      }),
    );
  }
  cleanups.push(
    guardFrames(element, () => isOpen() && tabMode() === 'trap'),
    watchDialogForms(layer, (event, returnValue) =>
      close('close-press', event, true, { returnValue }),
    ),
  );
  const stopWatcher = behavior.closeWatcher
    ? watchClose(() => close('back', undefined, true))
    : () => {};
  cleanups.push(stopWatcher);
  // What stands inside this popup was shown before it, but belongs above it.
  for (const other of activeLayers()) if (other !== layer && other.isIn(element)) other.raise();

  return {
    element,
    parts,
    layer,
    onClose: binding.onClose,
    place: () => placed?.place(),
    follow: () => placed?.follow(),
    updateModal: freezer.update,
    /** The page can be used again, while the exit still runs. */
    release() {
      freezer.thaw();
      stopWatcher();
    },
    /** Adds a backdrop that came later than the content. */
    addBackdrop(late: HTMLElement) {
      if (parts.includes(late)) return () => {};
      const hide = showBackdrop(late);
      // A late backdrop enters the top layer above the content, so the host is put back over it.
      if (!binding.inline) raise(host);
      const release = keepUsable(layer, [late]);
      return () => {
        parts.splice(parts.indexOf(late), 1);
        release();
        hide();
      };
    },
    detach() {
      // Emptying the list first keeps a second `detach` from running anything twice. The list also
      // holds what optional hooks returned, hence the check for functions.
      for (const cleanup of cleanups.splice(0)) if (typeof cleanup === 'function') cleanup();
      hidePart(host);
    },
  };

  function place(): Placed | undefined {
    if (!binding.position || !options.position) return undefined;
    const anchor = () => binding.anchor?.() ?? trigger();
    const held = options.position(anchor, element, binding.position);
    cleanups.push(held, binding.rendered?.(held.follow));
    return held;
  }

  function createLayer(): Layer {
    // The parent is settled here, when the popup shows, whereas the getters below read the store
    // and the options at each access, so the layer stays current without being pushed again.
    const opener = trigger();
    return {
      parent: options.parent?.() ?? (opener && findLayer(opener)),
      get active() {
        return isOpen();
      },
      get exiting() {
        return !isOpen() && store.get().mounted;
      },
      get modal() {
        return options.modal().consumeOutsidePress;
      },
      get blocking() {
        const { blocking } = behavior;
        return typeof blocking === 'function' ? blocking(options.modal()) : blocking;
      },
      get freezes() {
        return options.modal().inertAndLock;
      },
      outsidePress: behavior.outsidePress,
      shield: behavior.shield,
      component: options.owner.component,
      id: options.owner.id,
      el: element,
      parts,
      order: 0,
      // Presses beside a dialog count as outside although they're reported on it.
      // `options.contains`, where given, replaces the check of the trigger instead of adding to
      // it.
      contains(node, event) {
        const inside = element.contains(node) && !isOnBackdropOf(element, node, event);
        return (
          inside ||
          !!options.persistent?.().some((kept) => kept.contains(node)) ||
          (options.contains ? options.contains(node, event) : !!trigger()?.contains(node))
        );
      },
      overBackdrop: (x, y) =>
        parts.slice(1).some((part) => isWithin({ x, y }, part)) && !isWithin({ x, y }, element),
      returnTarget: (accepts) => memory.target(element, accepts),
      // The trigger counts as well: a popup whose content stands elsewhere in the page still
      // belongs to the one its trigger is in.
      isIn: (outer) => [element, trigger()].some((own) => own && composedContains(outer, own)),
      raise() {
        // Each raised part lands above the one before, so the host goes last and ends up over its
        // backdrops.
        if (!binding.inline) for (const part of [...parts.slice(1), host]) raise(part);
      },
      onOutsidePress: (event) => close('outside-press', event, focusAfterPress(event)),
      // The browser's own answer to Escape is held back in either case; an `onEscape` of the owner
      // then takes the place of closing.
      onEscape(event) {
        event.preventDefault();
        if (options.onEscape) options.onEscape(event);
        else close('escape-key', event, true);
      },
      onBlur: behavior.blur === 'never' ? undefined : onBlur,
    };
  }

  /** A press that focuses something else takes the focus with it, unless nobody else heard of it. */
  function focusAfterPress(event: MouseEvent): FocusReturn {
    const [target] = event.composedPath();
    const taken = target instanceof Element && target.closest(FOCUSED_BY_PRESS) !== null;
    if (taken && !options.modal().consumeOutsidePress) return false;
    // On `pointerdown` the browser has yet to move the focus, so the return has to wait; a `click`
    // comes after that.
    return event.type === 'pointerdown' ? 'later' : true;
  }

  function onBlur(event: FocusEvent) {
    if (behavior.blur === 'always') {
      close('window-blur', event, false);
      return;
    }
    // Only after the event is it known who took the focus.
    setTimeout(() => {
      const focused = activeElement(element.ownerDocument);
      // A window also blurs when the focus goes into a frame. That's the one case that closes the
      // popup here; a frame inside the content leaves it open, and so does a switch to another
      // window.
      if (!isOpen() || !(focused instanceof HTMLIFrameElement) || element.contains(focused)) return;
      close('focus-out', event, false);
    });
  }

  function createFreezer() {
    // Holds either the cancelling of a freeze that waits for the paint or the undoing of one
    // that's in place, so `stop` works at both stages and `??=` keeps a repeated `update` from
    // freezing twice.
    let thaw: (() => void) | undefined;
    const freeze = () => {
      // The popup may have closed while the paint was awaited; with `thaw` empty, a later `update`
      // can start over.
      thaw = undefined;
      if (!isOpen()) return;
      // Noted before the freeze, since what becomes inert can lose the focus.
      const focused = activeElement(element.ownerDocument);
      const kept = behavior.keepTrigger ? [trigger()].filter((own) => own !== undefined) : [];
      thaw = freezePage(layer, [...(options.persistent?.() ?? []), ...kept]);
      if (tabMode() === 'trap' && focused && !usable(focused)) context.onFocusLost();
    };
    const stop = () => {
      thaw?.();
      thaw = undefined;
    };
    return {
      thaw: stop,
      update() {
        if (!options.modal().inertAndLock) stop();
        // The popup shows first: a large page takes its time to freeze.
        else if (isOpen()) thaw ??= afterPaint(freeze);
      },
    };
  }
}

/** A dialog's own backdrop tells presses as if they were on the dialog. */
function isOnBackdropOf(element: HTMLElement, node: Node, event: Event | undefined) {
  // With a dialog's box from 100 to 500 across, a press at x = 50 is reported on the dialog but
  // lies outside its box, so it's on the backdrop. Events that aren't mouse events are never taken
  // for that.
  return node === element && event instanceof MouseEvent && !isWithin(pointOf(event), element);
}

const pointOf = ({ clientX: x, clientY: y }: MouseEvent) => ({ x, y });

function isWithin({ x, y }: { readonly x: number; readonly y: number }, element: HTMLElement) {
  const { left, right, top, bottom } = element.getBoundingClientRect();
  // The edges count as inside.
  return x >= left && x <= right && y >= top && y <= bottom;
}
