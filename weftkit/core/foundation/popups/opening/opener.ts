/*
 * Sorts the event behind an opening into the kind of opener it stands for; a missing event and an
 * unlisted source both count as imperative.
 */
import { changeSource } from '#weftkit/core/foundation/kernel/modality.ts';
import type { Opener } from '#weftkit/core/foundation/popups/popup/popup-types.ts';

/** How a popup opens by an event. */
export function openerOf(event?: Event): Opener {
  if (!event) return 'imperative';
  const source = changeSource('trigger-press', event);
  if (source === 'mouse' || source === 'pen') return 'pointer';
  if (source === 'keyboard' || source === 'virtual') return 'keyboard';
  return source === 'touch' ? 'touch' : 'imperative';
}
