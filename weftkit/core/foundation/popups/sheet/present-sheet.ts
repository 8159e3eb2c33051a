/**
 * Shows popups as bottom sheets.
 *
 * This is all of the kit's code for sheets, and loaded when the first popup wants to be one.
 */
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { isFocusFromKeyboard } from '#weftkit/core/foundation/kernel/modality.ts';
import { setStyle, writeStyle } from '#weftkit/core/foundation/kernel/styles.ts';
import type { SnapPointValue } from '#weftkit/core/foundation/motion/snap-points.ts';
import type { Layer } from '#weftkit/core/foundation/popups/layers/layer.ts';
import type { PopupLayer } from '#weftkit/core/foundation/popups/popup/popup-core.ts';
import type { SheetBinding } from '#weftkit/core/foundation/popups/popup/popup-types.ts';
import { sheetAt } from '#weftkit/core/foundation/popups/sheet/attached.ts';
import type { Sheet } from '#weftkit/core/foundation/popups/sheet/options.ts';
import { attachSheet } from '#weftkit/core/foundation/popups/sheet/sheet.ts';

export { prepareVariables } from '#weftkit/core/foundation/popups/sheet/effects.ts';

/** The sheets that are shown, by the layers of their popups. */
const sheetLayers = new Map<Layer, Sheet>();

/** The sheet that a popup was opened from, however many other popups lie between. */
const parentSheet = ({ parent }: Layer): Sheet | undefined =>
  parent && (sheetLayers.get(parent) ?? parentSheet(parent));

/** Binds a popup's content as a sheet in the element around it; without one, there's nothing to bind. */
export function presentSheet(element: HTMLElement, popup: PopupLayer, binding: SheetBinding) {
  if (binding.drillIn) return drillIn(element, popup, binding);
  const host = element.parentElement;
  if (!host) return undefined;
  writeBackdrop(host);
  let sheet: Sheet | undefined;
  return popup.bind(element, {
    ...binding,
    position: undefined,
    host: () => host,
    onShow(layer) {
      const shown = showSheet(element, host, popup, binding, layer);
      sheet = shown.sheet;
      return () => {
        sheet = undefined;
        shown.hide();
      };
    },
    onClose: () => sheet?.close(),
  });
}

/** The page's dim is the host's own backdrop, in the colour that the sheet's styles give it. */
function writeBackdrop(host: HTMLElement) {
  const { slot } = host.dataset;
  if (!slot) return;
  const css = `:where([data-slot="${slot}"])::backdrop {
    --drawer-dim: inherit;
    opacity: var(--drawer-dim);
    background: var(--sheet-backdrop, rgb(0 0 0 / 0.2));
  }`;
  writeStyle(host.ownerDocument, `weftkit-sheet-${slot}`, css);
}

function showSheet(
  element: HTMLElement,
  host: HTMLElement,
  popup: PopupLayer,
  binding: SheetBinding,
  layer: Layer,
) {
  const { snapPoints, backdrop, dismissible, onDismissAttempt, onSheet } = binding;
  const hostBackdrop = !backdrop?.();
  const parent = parentSheet(layer);
  let last: SnapPointValue | null = null;
  let frame = 0;

  const sheet = attachSheet(element, {
    host,
    hostBackdrop,
    snapPoints: () => snapPoints ?? ['content'],
    snapPoint: () => last,
    backdrop: () => backdrop?.(),
    dismissible: () => dismissible?.() ?? true,
    onDismissAttempt: (event) => onDismissAttempt?.(event),
    parent: () => parent,
    onSnap(value) {
      last = value;
    },
    onDismiss(event) {
      popup.requestClose('swipe', event);
      cancelAnimationFrame(frame);
      // Whoever refused to close gets the sheet back.
      frame = requestAnimationFrame(() => {
        const back = last ?? sheet.snapPoints()[0]?.value;
        if (layer.active && back !== undefined) sheet.snapTo(back, 'imperative');
      });
    },
  });
  sheetLayers.set(layer, sheet);
  onSheet?.(sheet);

  const color = getComputedStyle(element).getPropertyValue('--sheet-backdrop');
  const releases = [
    on(element, 'focusin', ({ target }) => growFor(target, sheet)),
    hostBackdrop && !color
      ? undefined
      : setStyle(host, '--sheet-backdrop', hostBackdrop ? color : 'transparent'),
    () => cancelAnimationFrame(frame),
    () => sheetLayers.delete(layer),
    sheet.destroy,
    () => onSheet?.(undefined),
  ];
  if (layer.active) sheet.open(popup.opener() !== 'initial');
  return { sheet, hide: joinReleases(releases) };
}

/** Opens a sheet for a field that somebody writes in, and for what their keys lead to further down. */
function growFor(target: EventTarget | null, sheet: Sheet) {
  const points = sheet.snapPoints();
  const largest = points.at(-1);
  if (!largest || points.length < 2 || !(target instanceof Element)) return;
  if (target === sheet.element || sheetAt(target) !== sheet.element) return;
  const shown = points.find(({ value }) => value === sheet.target())?.extent ?? 0;
  const { bottom } = target.getBoundingClientRect();
  const isBelow = bottom - sheet.element.getBoundingClientRect().top > shown;
  if (target.matches('input, textarea') || (isBelow && isFocusFromKeyboard())) {
    sheet.snapTo(largest.value, 'imperative');
  }
}

/** Shows a submenu in its menu's sheet, in place of all but the item that opened it. */
function drillIn(element: HTMLElement, popup: PopupLayer, binding: SheetBinding) {
  let restore = () => {};
  const unbind = popup.bind(element, {
    ...binding,
    position: undefined,
    inline: true,
    onShow() {
      restore();
      const [parent, trigger] = binding.drillIn?.() ?? [];
      if (parent) restore = isolate(parent, [element, trigger]);
      return () => restore();
    },
    onClose() {
      restore();
      restore = setStyle(element, 'display', 'none');
    },
  });
  return () => {
    unbind();
    restore();
  };
}

/** Hides all in a container but the elements to keep, and what they stand in. Gives the way back. */
export function isolate(container: Element, kept: readonly (Element | undefined)[]) {
  const restores: (() => void)[] = [];
  const hideIn = (parent: Element) => {
    for (const child of parent.children) {
      if (kept.includes(child)) continue;
      if (kept.some((element) => element && child.contains(element))) hideIn(child);
      else if (child instanceof HTMLElement) restores.push(setStyle(child, 'display', 'none'));
    }
  };
  hideIn(container);
  return joinReleases(restores);
}
