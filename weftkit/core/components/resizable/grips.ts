/**
 * The handles of all panel groups of a page, and what the pointer does near them.
 *
 * A handle is thin, so presses count that only come near it, and where two handles cross, both move.
 * One set of listeners serves them all.
 */
import { bindDrag, isFreePress } from '#weftkit/core/foundation/drag-and-drop/drag.ts';
import { swallowNextClick } from '#weftkit/core/foundation/drag-and-drop/swallow-click.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { writeStyle } from '#weftkit/core/foundation/kernel/styles.ts';
import { distanceTo, type Point, pointOf } from '#weftkit/core/foundation/platform/box.ts';
import { pressedScrollbar } from '#weftkit/core/foundation/platform/scrollbar.ts';

type Grip = {
  readonly element: HTMLElement;
  readonly group: () => HTMLElement | undefined;
  readonly cursor: () => string;
  readonly hover: (hovering: boolean) => void;
  /** False where it can't be dragged now. */
  readonly start: () => boolean;
  /** The way from the press. */
  readonly move: (by: Point, event: Event) => void;
  readonly end: (event: Event, canceled: boolean) => void;
  /** After a double press beside the element; it hears of those upon it itself. */
  readonly toggle: (event: Event) => void;
};

type Page = {
  readonly grips: Set<Grip>;
  readonly dragged: Set<Grip>;
  hovered: readonly Grip[];
  cursor: string;
  /** Follows the pointer no longer. */
  letGo: () => void;
  stop: () => void;
};

const REACH_PX = { fine: 10, coarse: 24 };
const STYLE_ID = 'weftkit-resizable';
/** What stands near a handle and is meant by its own presses. */
const CONTROLS =
  'a[href], button, input, select, textarea, summary, label, iframe, audio[controls], video[controls], [contenteditable]:not([contenteditable="false"]), [role="button"], [role="link"], [role="slider"], [role="option"], [role^="menuitem"], [role="tab"]';
const LAYERS = ':popover-open, dialog[open]';

const pages = new WeakMap<Document, Page>();

/** Gives the end, which also ends a drag of the handle. */
export function bindGrip(grip: Grip) {
  const doc = grip.element.ownerDocument;
  const page = pages.get(doc) ?? openPage(doc);
  page.grips.add(grip);
  return () => {
    page.grips.delete(grip);
    page.dragged.delete(grip);
    // A finger whose target is gone never tells that it lifts.
    if (!page.dragged.size) page.letGo();
    page.hovered = page.hovered.filter((one) => one !== grip);
    showCursor(doc, page);
    if (page.grips.size) return;
    page.stop();
    pages.delete(doc);
  };
}

/** After a handle came to the end of its way, or left it. */
export function refreshCursor(doc: Document) {
  const page = pages.get(doc);
  if (page) showCursor(doc, page);
}

function openPage(doc: Document): Page {
  const page: Page = {
    grips: new Set(),
    dragged: new Set(),
    hovered: [],
    cursor: '',
    letGo: () => {},
    stop: () => {},
  };
  let frame = 0;
  let hit: (() => readonly Grip[]) | undefined;

  function hover(next: readonly Grip[]) {
    for (const grip of page.hovered) if (!next.includes(grip)) grip.hover(false);
    for (const grip of next) if (!page.hovered.includes(grip)) grip.hover(true);
    page.hovered = next;
    showCursor(doc, page);
  }

  page.stop = joinReleases([
    on(doc, 'pointerdown', (event) => press(doc, page, event)),
    on(doc, 'pointermove', (event) => {
      if (event.buttons || page.dragged.size || event.pointerType === 'touch') return;
      // The event forgets its target before the frame.
      const [target] = event.composedPath();
      hit = () => gripsAt(page, event, target);
      frame ||= requestAnimationFrame(() => {
        frame = 0;
        if (hit && !page.dragged.size) hover(hit());
      });
    }),
    on(doc.documentElement, 'pointerleave', () => {
      hit = undefined;
      if (!page.dragged.size) hover([]);
    }),
    on(doc, 'dblclick', (event) => pressTwice(page, event), true),
    () => cancelAnimationFrame(frame),
  ]);
  pages.set(doc, page);
  return page;
}

function press(doc: Document, page: Page, event: PointerEvent) {
  if (!isFreePress(event) || !event.isPrimary || page.dragged.size) return;
  const [target] = event.composedPath();
  const hit = gripsAt(page, event, target);
  const isBeside = !hit.some(({ element }) => element.contains(target as Node));
  if (!hit.length || (isBeside && pressedScrollbar(event, target ?? null))) return;
  const started = hit.filter((grip) => grip.start());
  const [first] = started;
  if (!first) return;

  event.preventDefault();
  if (isBeside) swallowNextClick(doc, true, event.pointerId);
  for (const grip of started) page.dragged.add(grip);
  const isTouch = event.pointerType === 'touch';
  const keepStill = isTouch
    ? on(doc, 'touchmove', (move) => move.preventDefault(), { passive: false })
    : undefined;
  if (!isTouch) showCursor(doc, page);

  const stop = bindDrag(first.element, event, {
    cancelOnEscape: true,
    onMove({ x, y, event: move }) {
      const by = { x: x - event.clientX, y: y - event.clientY };
      for (const grip of page.dragged) grip.move(by, move);
      if (!isTouch) showCursor(doc, page);
    },
    onEnd(release, canceled) {
      const dragged = [...page.dragged];
      page.dragged.clear();
      page.letGo();
      for (const grip of dragged) grip.end(release, canceled);
      showCursor(doc, page);
    },
  });
  page.letGo = joinReleases([keepStill, stop]);
}

function pressTwice(page: Page, event: MouseEvent) {
  const [target] = event.composedPath();
  const [first, ...others] = gripsAt(page, event, target);
  if (!first || [first, ...others].some(({ element }) => element.contains(target as Node))) return;
  // It isn't meant for what lies there.
  event.preventDefault();
  event.stopPropagation();
  first.toggle(event);
}

/** The handles that a pointer means: those near it, in the group that holds what is under it. */
function gripsAt(
  page: Page,
  event: MouseEvent & { readonly pointerType?: string },
  target?: EventTarget,
): readonly Grip[] {
  if (!(target instanceof Element)) return [];
  const reach = event.pointerType === 'touch' ? REACH_PX.coarse : REACH_PX.fine;
  const point = pointOf(event);
  const near = [...page.grips].filter(
    ({ element }) => distanceTo(element.getBoundingClientRect(), point) <= reach,
  );
  if (!near.length) return near;
  const control = target.closest(CONTROLS);
  const layer = target.closest(LAYERS);
  return near.filter(
    ({ element, group }) =>
      (!control || control.contains(element) || element.contains(control)) &&
      (!layer || layer.contains(element)) &&
      outermost(page, group())?.contains(target),
  );
}

/** Groups may stand in the panels of others. */
function outermost(page: Page, group: HTMLElement | undefined) {
  let outer = group;
  for (const grip of page.grips) {
    const other = grip.group();
    if (other && outer && other !== outer && other.contains(outer)) outer = other;
  }
  return outer;
}

function showCursor(doc: Document, page: Page) {
  const active = page.dragged.size ? [...page.dragged] : page.hovered;
  const [first] = active;
  const cursor = active.length > 1 ? 'move' : (first?.cursor() ?? '');
  // While it is dragged, a frame under the pointer would take its moves.
  const still = page.dragged.size
    ? '* { user-select: none !important } iframe { pointer-events: none !important }'
    : '';
  const css = cursor && `* { cursor: ${cursor} !important } ${still}`;
  if (css === page.cursor) return;
  page.cursor = css;
  writeStyle(doc, STYLE_ID, css);
}
