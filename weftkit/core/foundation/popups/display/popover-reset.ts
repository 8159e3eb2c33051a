/** Takes away how browsers show popovers by default: in the middle, with a frame and a background. */
import { css } from '#weftkit/core/foundation/kernel/css.ts';
import { pageWide } from '#weftkit/core/foundation/kernel/page-wide.ts';
import { ahead, enforceHidden, writeStyle } from '#weftkit/core/foundation/kernel/styles.ts';

const RESET = css({
  inset: 'auto',
  width: 'auto',
  height: 'auto',
  'max-width': 'none',
  'max-height': 'none',
  margin: 0,
  padding: 0,
  border: 0,
  overflow: 'visible',
  color: 'inherit',
  background: 'none',
});

const resets = pageWide('weftkit.popover-reset@2', () => new WeakMap<Document, Set<string>>());
const prepared = new WeakSet<readonly string[]>();

/** The rule is rebuilt only for selectors that it doesn't have yet. */
export function resetPopoverStyles(doc: Document, selectors: readonly string[]) {
  const known = resets.get(doc) ?? new Set<string>();
  resets.set(doc, known);
  if (selectors.every((selector) => known.has(selector))) return;
  for (const selector of selectors) known.add(selector);
  const all = [...known].map((selector) => `${selector}[popover]`).join(', ');
  writeStyle(doc, 'weftkit-popover-reset', `:where(${all}) { ${RESET} }`);
}

/** Writes the reset before a popup needs it, once for the same list. */
export function prepareReset(selectors: readonly string[]) {
  if (typeof document === 'undefined' || prepared.has(selectors)) return;
  prepared.add(selectors);
  ahead(() => {
    resetPopoverStyles(document, selectors);
    enforceHidden(document);
  });
}
