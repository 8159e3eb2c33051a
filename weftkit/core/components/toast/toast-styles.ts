/** Where toasts stand unless the page's styles say otherwise. */
import { css } from '#weftkit/core/foundation/kernel/css.ts';
import { writeStyle } from '#weftkit/core/foundation/kernel/styles.ts';
import { resetPopoverStyles } from '#weftkit/core/foundation/popups/display/popover-reset.ts';

const REGION = '[data-slot="toast-region"]';

const RULES = {
  [REGION]: {
    position: 'fixed',
    // Only counts where the web view can't show elements above all others.
    'z-index': 2147483000,
    display: 'flex',
    'flex-direction': 'column',
    'max-width': '100vw',
  },
  [`${REGION}[data-side="bottom"]`]: {
    bottom: 'calc(var(--keyboard-inset, 0px) + env(safe-area-inset-bottom, 0px))',
  },
  [`${REGION}[data-side="top"]`]: { top: 'env(safe-area-inset-top, 0px)' },
  [`${REGION}[data-align="start"]`]: { 'inset-inline-start': 'env(safe-area-inset-left, 0px)' },
  [`${REGION}[data-align="end"]`]: { 'inset-inline-end': 'env(safe-area-inset-right, 0px)' },
  [`${REGION}[data-align="center"]`]: { left: '50%', transform: 'translateX(-50%)' },
  '[data-slot="toast-list"]': { margin: 0, padding: 0, 'list-style': 'none' },
};

export function writeToastStyles(doc: Document) {
  // The reset comes first: of two rules as weak as each other, the later one holds.
  resetPopoverStyles(doc, [REGION]);
  const rules = Object.entries(RULES).map(
    ([selector, rule]) => `:where(${selector}) { ${css(rule)} }`,
  );
  writeStyle(doc, 'weftkit-toast-defaults', rules.join(' '));
}
