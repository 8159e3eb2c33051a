/** Tells popups that the page around them may have moved. */

import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { composedContains } from '#weftkit/core/foundation/platform/composed.ts';
import { createShared } from '#weftkit/core/foundation/platform/shared.ts';

/** What wakes each popup that follows an anchor, and the popup. */
const wakers = new Map<() => void, Element>();

const PASSIVE = { capture: true, passive: true };
const CHANGES = { subtree: true, childList: true, attributes: true, characterData: true };

/** Calls `wake` whenever something outside the popup may have moved. */
export function watchMoves(wake: () => void, popup: Element) {
  wakers.set(wake, popup);
  const leave = watchDocument(popup.ownerDocument);
  return () => {
    wakers.delete(wake);
    leave();
  };
}

/** As far as an anchor lies in shadow roots, the document doesn't hear what moves in there. */
export function watchShadowRoots(node: Node) {
  const releases: (() => void)[] = [];
  for (let root = node.getRootNode(); root instanceof ShadowRoot; root = root.host.getRootNode()) {
    releases.push(watchRoot(root));
  }
  return joinReleases(releases);
}

const watchDocument = createShared((doc: Document) => {
  const releases = [
    watchRoot(doc),
    ...(['input', 'pointermove', 'focusin'] as const).map((type) =>
      on(doc, type, wakeOutside, PASSIVE),
    ),
    on(window, 'resize', wakeAll),
    on(doc.fonts, 'loadingdone', wakeAll),
  ];
  if (visualViewport) {
    releases.push(on(visualViewport, 'resize', wakeAll), on(visualViewport, 'scroll', wakeAll));
  }
  return joinReleases(releases);
});

const watchRoot = createShared((root: Document | ShadowRoot) => {
  const changes = new MutationObserver(wakeOnChanges);
  changes.observe(root, CHANGES);
  const releases = ['scroll', 'load', 'transitionstart', 'animationstart'].map((type) =>
    on<EventTarget, string>(root, type, wakeOutside, PASSIVE),
  );
  return joinReleases([() => changes.disconnect(), ...releases]);
});

function wakeAll() {
  for (const wake of wakers.keys()) wake();
}

function wakeOutside({ target }: Event) {
  for (const [wake, popup] of wakers) {
    if (!(target instanceof Node && composedContains(popup, target))) wake();
  }
}

function wakeOnChanges(changes: readonly MutationRecord[]) {
  // A list that only moves its highlight stays where it is.
  const moving = changes.filter(({ attributeName }) => attributeName !== 'aria-activedescendant');
  for (const [wake, popup] of wakers) {
    if (moving.some(({ target }) => !composedContains(popup, target))) wake();
  }
}
