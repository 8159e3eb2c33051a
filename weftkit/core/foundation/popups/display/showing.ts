/** A popup's content from the moment it's shown until it's gone. */
import { animateIn, skipEntrance } from '#weftkit/core/foundation/motion/transitions.ts';
import type { Placed } from '#weftkit/core/foundation/platform/anchor.ts';
import { stayShown } from '#weftkit/core/foundation/popups/display/stay-shown.ts';
import {
  hideFromTop,
  raise,
  showOnTop,
} from '#weftkit/core/foundation/popups/display/top-layer.ts';
import { usable } from '#weftkit/core/foundation/popups/focus/focus-state.ts';
import { guardFrames } from '#weftkit/core/foundation/popups/focus/frame-guards.ts';
import { watchClose } from '#weftkit/core/foundation/popups/layers/close-watcher.ts';
import { watchFocusLoss } from '#weftkit/core/foundation/popups/layers/focus-loss.ts';
import { activeLayers } from '#weftkit/core/foundation/popups/layers/layers.ts';
import {
  createLayer,
  type LayerContext,
} from '#weftkit/core/foundation/popups/layers/popup-as-layer.ts';
import { pushLayer } from '#weftkit/core/foundation/popups/layers/push-layer.ts';
import { createFreezer, keepUsable } from '#weftkit/core/foundation/popups/page-behind/freeze.ts';
import { watchDialogForms } from '#weftkit/core/foundation/popups/popup/dialog-forms.ts';
import type { PopupBinding } from '#weftkit/core/foundation/popups/popup/popup-types.ts';

export type Showing = ReturnType<typeof showPopup>;

type Context = LayerContext & {
  readonly onEntered: () => void;
  /** What had the focus can't have it any more. */
  readonly onFocusLost: () => void;
};

export function showPopup(element: HTMLElement, binding: PopupBinding, context: Context) {
  const { options, behavior, memory, tabMode } = context;
  const { store, trigger } = options;
  const isOpen = () => store.get().open;
  const host = binding.host?.() ?? element;
  const cleanups: unknown[] = [];
  const parts = [element];

  const showPart = (part: HTMLElement) => {
    part.removeAttribute('hidden');
    if (!binding.inline) showOnTop(part);
  };
  const hidePart = (part: HTMLElement) => {
    if (store.get().mounted) return;
    // One that closed before it was drawn as open still counts as hidden: nobody would write that anew.
    part.setAttribute('hidden', '');
    if (!binding.inline) hideFromTop(part);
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
  if (backdrop) cleanups.push(showBackdrop(backdrop));
  showPart(host);
  const placed = place();
  cleanups.push(animateIn(element, context.onEntered));
  memory.trace();

  const layer = createLayer(element, parts, context);
  cleanups.push(pushLayer(layer), options.onShow?.(layer), binding.onShow?.(layer));
  const freezer = createFreezer(
    layer,
    () => {
      const kept = behavior.keepTrigger ? trigger() : undefined;
      return [...(options.persistent?.() ?? []), ...(kept ? [kept] : [])];
    },
    (focused) => {
      if (tabMode() === 'trap' && !usable(focused)) context.onFocusLost();
    },
  );
  freezer.update();
  cleanups.push(
    freezer.thaw,
    keepUsable(layer),
    stayShown(element, {
      holds: layer.contains,
      onTop: binding.inline ? undefined : host,
      show: showAbove,
      // A page with nothing above it must not stay unusable.
      onVisible: (visible) => (visible ? freezer.update() : freezer.thaw()),
    }),
  );
  if (behavior.dismissOnFocusLoss) {
    cleanups.push(
      watchFocusLoss(layer, (event) => {
        // Where Tab closes it, so does whatever else leads the keyboard away, such as a dialog.
        if (!isOpen() || !['flow', 'close'].includes(tabMode())) return;
        options.close({ reason: 'focus-out', event, focus: false });
      }),
    );
  }
  cleanups.push(
    guardFrames(element, () => isOpen() && tabMode() === 'trap'),
    watchDialogForms(layer, (event, returnValue) =>
      options.close({ reason: 'close-press', event, focus: true, returnValue }),
    ),
  );
  const stopWatcher = behavior.closeWatcher
    ? watchClose(() => options.close({ reason: 'back', focus: true }))
    : () => {};
  cleanups.push(stopWatcher);
  // What stands inside this popup may have come before it, but belongs above it.
  for (const other of activeLayers()) if (other !== layer && other.isIn(element)) other.showAgain();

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
      if (!binding.inline) raise(host);
      const release = keepUsable(layer, [late]);
      return () => {
        parts.splice(parts.indexOf(late), 1);
        release();
        hide();
      };
    },
    detach() {
      for (const cleanup of cleanups.splice(0)) if (typeof cleanup === 'function') cleanup();
      hidePart(host);
    },
  };

  /** Shows it where it was among the others, and without a second entrance. */
  function showAbove() {
    if (!isOpen()) return;
    for (const part of parts.slice(1)) showOnTop(part);
    showOnTop(host);
    for (const part of parts) skipEntrance(part);
    for (const other of activeLayers()) if (other.order > layer.order) other.parts.map(raise);
  }

  function place(): Placed | undefined {
    if (!binding.position || !options.position) return undefined;
    const anchor = () => binding.anchor?.() ?? trigger();
    const held = options.position(anchor, element, binding.position);
    cleanups.push(held, binding.rendered?.(held.follow));
    return held;
  }
}
