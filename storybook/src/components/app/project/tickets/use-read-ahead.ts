import { useEffect } from 'react';
import type { ProjectRecord } from '#backend/records/project.ts';
import { readTicket } from '#storybook/src/lib/tickets/filter.ts';

/** Reads long descriptions while the page has nothing to do: the first letter of a search finds them read. */
export function useReadAhead(tickets: readonly ProjectRecord[]) {
  useEffect(() => {
    const left = tickets.values();
    const read = (idle: IdleDeadline) => {
      while (idle.timeRemaining() > 2) {
        const { value, done } = left.next();
        if (done) return;
        readTicket(value);
      }
      request = requestIdleCallback(read);
    };
    let request = requestIdleCallback(read);
    return () => cancelIdleCallback(request);
  }, [tickets]);
}
