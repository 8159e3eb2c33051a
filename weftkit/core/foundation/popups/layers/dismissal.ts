import { isDismissal } from '#weftkit/core/foundation/kernel/details.ts';
import type { Dismissal } from '#weftkit/core/foundation/popups/popup/popup-core.ts';
import type {
  PopupOptions,
  PopupRules,
} from '#weftkit/core/foundation/popups/popup/popup-types.ts';

// Nobody tries to close a popup by looking at another window.
const UNREPORTED = new Set(['focus-out', 'window-blur']);

/** Decides whether a popup may close, and tells its owner of attempts that it refused. */
export function createDismissal(options: () => PopupOptions, rules: PopupRules): Dismissal {
  const isDismissible = () => options().dismissible !== false;
  const report = (reason: string, event: Event | undefined) => {
    options().onDismissAttempt?.({ reason, event });
    rules.refused?.(reason);
  };
  const refusalOf = (reason: string, event?: Event) => {
    if (rules.refusal) return rules.refusal(reason, event);
    return isDismissal(reason) && !isDismissible() ? 'attempt' : undefined;
  };
  return {
    allows(reason, event) {
      const refusal = refusalOf(reason, event);
      if (refusal === 'attempt' && !UNREPORTED.has(reason)) report(reason, event);
      return !refusal;
    },
    sheet: {
      dismissible: isDismissible,
      onDismissAttempt: (event) => report('swipe', event),
    },
  };
}
