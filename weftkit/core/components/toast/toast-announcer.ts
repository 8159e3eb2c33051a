/** Speaks what the toasts on screen say, several of them in one go when they come together. */
import { labelPart } from '#weftkit/core/components/toast/toast-labels.ts';
import { shownItems, type ToastContext } from '#weftkit/core/components/toast/toast-state.ts';
import type { Toast } from '#weftkit/core/components/toast/toaster.ts';
import { announce } from '#weftkit/core/foundation/focus/announce.ts';
import { textOf } from '#weftkit/core/foundation/text/typeahead.ts';

/**
 * Each change restarts this pause, and the longest wait caps the total. With changes every 50 ms
 * from 0 on, the one at 350 ms gets min(100, 400 - 350) = 50, so speech starts at 400 ms.
 */
const PAUSE_MS = 100;
const LONGEST_WAIT_MS = 400;

export function createToastAnnouncer(context: Pick<ToastContext, 'store' | 'element'>) {
  const { store, element } = context;
  /** Which version of each queued toast was spoken. */
  const spoken = new Map<string, number>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let waitingSince: number | undefined;

  // A toast that was never spoken has no entry, and an updated one has another version, so both
  // count as new.
  const isNew = ({ id, version }: Toast) => spoken.get(id) !== version;

  const speak = () => {
    waitingSince = undefined;
    // Reads the toasts afresh when the timer fires, so one that has gone during the wait isn't
    // spoken.
    const toasts = shownItems(store.get().items).map(({ toast }) => toast);
    const news = toasts.filter(isNew);
    for (const { id, version } of news) spoken.set(id, version);
    const doc = element('region')?.ownerDocument ?? document;
    for (const priority of ['assertive', 'polite'] as const) {
      const texts = news.filter((toast) => toast.priority === priority).map(say);
      announce(joined(texts), { priority, doc });
    }
  };

  /** What is rendered may say more than the toast's own fields. */
  const say = ({ id, title, description }: Toast) => {
    // Rendered label parts come first, then the text of the whole root, and the toast's own fields
    // only if no root is rendered.
    const labels = (['title', 'description'] as const).flatMap(
      (slot) => labelPart(context, slot, id) ?? [],
    );
    if (labels.length) return joined(labels.map(textOf));
    const root = element('root', id);
    return joined(root ? [textOf(root)] : [title, description]);
  };

  return {
    /** Hears of every change of the toasts. */
    update(shown: readonly Toast[], queued: readonly Toast[]) {
      // Entries are kept for as long as a toast is queued, not just shown. One that is pushed out
      // of view and comes back isn't spoken twice.
      for (const id of spoken.keys()) {
        if (!queued.some((toast) => toast.id === id)) spoken.delete(id);
      }
      if (!shown.some(isNew)) return;
      const now = performance.now();
      waitingSince ??= now;
      clearTimeout(timer);
      timer = setTimeout(speak, Math.min(PAUSE_MS, waitingSince + LONGEST_WAIT_MS - now));
    },
    destroy: () => clearTimeout(timer),
  };
}

/**
 * Drops blank texts and anything that isn't a string: ['Saved ', undefined, 'Undo'] becomes
 * 'Saved. Undo'.
 */
const joined = (texts: readonly unknown[]) =>
  texts.flatMap((text) => (typeof text === 'string' ? text.trim() || [] : [])).join('. ');
