/** Tells the stack of layers how one popup takes presses, keys and the loss of the window. */
import { isWithin, type Point, pointOf } from '#weftkit/core/foundation/platform/box.ts';
import { activeElement, composedContains } from '#weftkit/core/foundation/platform/composed.ts';
import type { createFocusMemory } from '#weftkit/core/foundation/popups/focus/focus-memory.ts';
import { FOCUSED_BY_PRESS } from '#weftkit/core/foundation/popups/focus/focus-state.ts';
import type { Layer } from '#weftkit/core/foundation/popups/layers/layer.ts';
import { findLayer } from '#weftkit/core/foundation/popups/layers/layers.ts';
import type { PopupPreset, TabMode } from '#weftkit/core/foundation/popups/popup/behavior.ts';
import type {
  FocusReturn,
  PopupLayerOptions,
} from '#weftkit/core/foundation/popups/popup/popup-types.ts';

export type LayerContext = {
  readonly options: PopupLayerOptions;
  readonly behavior: PopupPreset;
  readonly memory: ReturnType<typeof createFocusMemory>;
  readonly tabMode: () => TabMode;
  readonly showAgain: () => void;
};

/** `parts` begins with the popup's element; its backdrops follow. */
export function createLayer(
  element: HTMLElement,
  parts: readonly HTMLElement[],
  { options, behavior, memory, tabMode, showAgain }: LayerContext,
): Layer {
  const { store, trigger } = options;
  const opener = trigger();
  const place = memory.place();
  const isOpen = () => store.get().open;
  const close = (reason: string, event: Event, focus: FocusReturn) =>
    options.close({ reason, event, focus });

  /** A press that focuses something else takes the focus with it, unless nobody else heard of it. */
  const focusAfterPress = (event: MouseEvent): FocusReturn => {
    const [target] = event.composedPath();
    const taken = target instanceof Element && target.closest(FOCUSED_BY_PRESS) !== null;
    if (taken && !options.modal().consumeOutsidePress) return false;
    return event.type === 'pointerdown' ? 'later' : true;
  };
  const onBlur = (event: FocusEvent) => {
    if (behavior.blur === 'always') {
      // Whoever comes back to the window goes on where they were.
      close('window-blur', event, 'unless-moved');
      return;
    }
    // Only after the event is it known who took the focus.
    setTimeout(() => {
      const focused = activeElement(element.ownerDocument);
      if (!isOpen() || !(focused instanceof HTMLIFrameElement) || element.contains(focused)) return;
      close('focus-out', event, false);
    });
  };

  return {
    parent: options.parent?.() ?? findLayer(opener ?? element),
    // A modal layer lies above all earlier ones, and must not hold on to them.
    openedOver: options.modal().inertAndLock ? undefined : place.modal,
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
    get trapsTab() {
      return tabMode() === 'trap';
    },
    outsidePress: behavior.outsidePress,
    shield: behavior.shield,
    component: options.owner.component,
    id: options.owner.id,
    el: element,
    parts,
    order: 0,
    contains(node, event) {
      const inside = element.contains(node) && !isOnBackdropOf(element, node, event);
      return (
        inside ||
        !!options.persistent?.().some((kept) => kept.contains(node)) ||
        (options.contains ? options.contains(node, event) : !!trigger()?.contains(node))
      );
    },
    overBackdrop: (x, y) =>
      parts.slice(1).some((part) => isOn({ x, y }, part)) && !isOn({ x, y }, element),
    returnTarget: (accepts) => memory.target(element, place, accepts),
    isIn: (outer) => [element, trigger()].some((own) => own && composedContains(outer, own)),
    showAgain,
    onOutsidePress: (event) => close('outside-press', event, focusAfterPress(event)),
    onEscape(event) {
      event.preventDefault();
      if (options.onEscape) options.onEscape(event);
      else close('escape-key', event, true);
    },
    onBlur: behavior.blur === 'never' ? undefined : onBlur,
  };
}

/** A dialog's own backdrop tells presses as if they were on the dialog. */
function isOnBackdropOf(element: HTMLElement, node: Node, event: Event | undefined) {
  return node === element && event instanceof MouseEvent && !isOn(pointOf(event), element);
}

const isOn = (point: Point, element: HTMLElement) =>
  isWithin(point, element.getBoundingClientRect());
