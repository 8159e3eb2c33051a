import { useEffect, useRef } from 'react';
import type { TicketLook } from '#storybook/src/components/app/project/tickets/ticket-look.ts';
import { keepFocus } from '#weftkit/core/foundation/focus/keep-focus.ts';
import { activeElement, hasNoFocus } from '#weftkit/core/foundation/platform/composed.ts';

/**
 * A ticket that was changed may stand elsewhere afterwards, and is another element there: whoever goes
 * by keyboard goes on from it. Gives where a menu that closes leads to.
 */
export function useFollowedRow(
  pane: { current: Element | null },
  looks: readonly TicketLook[],
  picked: readonly string[],
) {
  const followed = useRef<string>(undefined);
  // As it is before the change is drawn.
  const focused = activeElement()?.closest('[data-ticket-open]');
  const inFocus = focused?.closest<HTMLElement>('[data-ticket]')?.dataset.ticket;
  const find = (id: string) =>
    pane.current?.querySelector<HTMLElement>(
      `[data-ticket="${CSS.escape(id)}"] [data-ticket-open]`,
    ) ?? null;

  // biome-ignore lint/correctness/useExhaustiveDependencies: each list may have it at another place
  useEffect(() => {
    const id = followed.current ?? inFocus;
    followed.current = undefined;
    if (id !== undefined) keepFocus(() => find(id) ?? undefined);
  }, [looks]);

  const last = picked.at(-1);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it looks in the pane as it is by then
  useEffect(() => {
    if (last === undefined) return;
    return () => {
      if (!hasNoFocus()) return;
      // What changes the picked ones goes with them, and the focus with it.
      const row = find(last);
      row?.focus({ preventScroll: true });
      // Whoever goes by mouse has scrolled to what they look at.
      if (row?.matches(':focus-visible')) row.scrollIntoView({ block: 'nearest' });
    };
  }, [last]);

  return ({ id }: TicketLook) => {
    followed.current = id;
    return find(id);
  };
}
