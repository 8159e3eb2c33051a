/** Holds the page still behind a popup, without moving what is in it. */
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { setStyle } from '#weftkit/core/foundation/kernel/styles.ts';
import { isIOS } from '#weftkit/core/foundation/platform/platform.ts';
import { createShared } from '#weftkit/core/foundation/platform/shared.ts';
import { modalRegistry } from '#weftkit/core/foundation/popups/page-behind/modal-registry.ts';
import { guardTouch } from '#weftkit/core/foundation/popups/page-behind/touch-guard.ts';

const measured = new Map<Document, ReturnType<typeof measure>>();

const freeze = createShared((doc: Document) => {
  const { scroller, gutter, padding } = measured.get(doc) ?? measure(doc);
  const restores = [
    // Apart, since the page may have set only one of them.
    setStyle(scroller, 'overflow-x', 'hidden'),
    setStyle(scroller, 'overflow-y', 'hidden'),
    setStyle(scroller, 'scroll-behavior', 'auto'),
    setStyle(doc.documentElement, '--scrollbar-width', `${gutter}px`),
  ];
  if (gutter > 0) {
    // Without its scrollbar, the page would be wider.
    restores.push(
      CSS.supports('scrollbar-gutter', 'stable')
        ? setStyle(scroller, 'scrollbar-gutter', 'stable')
        : setStyle(scroller, 'padding-right', `${padding + gutter}px`),
    );
  }
  return joinReleases(restores);
}, modalRegistry.locks);

/** Keeps the page from scrolling until the release. Dragging a finger in `popup` still scrolls that. */
export function lockScroll(doc: Document = document, popup?: HTMLElement) {
  const releases = [freeze(doc)];
  if (popup && isIOS()) releases.push(guardTouch(popup));
  return joinReleases(releases);
}

/** Measures before a popup that is about to lock the page changes it. Holds for this task. */
export function measureScrollerEarly(doc: Document) {
  if (measured.has(doc)) return;
  measured.set(doc, measure(doc));
  setTimeout(() => measured.delete(doc));
}

function measure(doc: Document) {
  const scroller = scrollerOf(doc);
  const style = getComputedStyle(scroller);
  const gutter =
    scroller === doc.documentElement
      ? (doc.defaultView?.innerWidth ?? 0) - scroller.clientWidth
      : scroller.offsetWidth -
        scroller.clientWidth -
        Number.parseFloat(style.borderLeftWidth) -
        Number.parseFloat(style.borderRightWidth);
  return { scroller, gutter, padding: Number.parseFloat(style.paddingRight) };
}

function scrollerOf({ documentElement, body }: Document) {
  if (!body || getComputedStyle(documentElement).overflowY === 'visible') return documentElement;
  return /auto|scroll/.test(getComputedStyle(body).overflowY) ? body : documentElement;
}
