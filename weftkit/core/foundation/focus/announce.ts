/** Speaks to people who use a screen reader, through live regions that nobody sees. */
import { css, VISUALLY_HIDDEN } from '#weftkit/core/foundation/kernel/css.ts';

type Priority = 'polite' | 'assertive';

// Screen readers speak a text again only when its region was empty for a moment.
const EMPTY_MS = 100;

const STYLE = css({ position: 'fixed', ...VISUALLY_HIDDEN });

const regions = {
  polite: new WeakMap<Document, Element>(),
  assertive: new WeakMap<Document, Element>(),
};
const pending = new Map<Priority, ReturnType<typeof setTimeout>>();

/** Of several texts that come at once, only the last of each priority is spoken. */
export function announce(
  text: string,
  { priority = 'polite', doc = globalThis.document }: { priority?: Priority; doc?: Document } = {},
) {
  if (!text || !doc?.body) return;
  const region = regionOf(doc, priority);
  region.textContent = '';
  clearTimeout(pending.get(priority));
  pending.set(
    priority,
    setTimeout(() => {
      region.textContent = text;
    }, EMPTY_MS),
  );
}

/** Some screen readers miss the first text of a region that they haven't met before. */
export function prepareAnnouncements(doc: Document) {
  if (!doc.body) return;
  regionOf(doc, 'polite');
  regionOf(doc, 'assertive');
}

function regionOf(doc: Document, priority: Priority) {
  const known = regions[priority].get(doc);
  if (known?.isConnected) return known;
  const region = doc.createElement('div');
  region.role = priority === 'assertive' ? 'alert' : 'status';
  region.ariaLive = priority;
  region.ariaAtomic = 'true';
  region.dataset.weftkitAnnouncer = priority === 'assertive' ? priority : '';
  region.style.cssText = STYLE;
  doc.body.append(region);
  regions[priority].set(doc, region);
  return region;
}
