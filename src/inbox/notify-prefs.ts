/** What reaches the person from a server, channel or conversation. */
import type { NotifyLevel, NotifyPrefs } from '#backend/records/notify.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useDeadline } from '#storybook/src/hooks/use-deadline.ts';

/** A place without a level of its own has that of the one around it. */
export function levelOf(prefs: NotifyPrefs | undefined, id: string, parent?: string): NotifyLevel {
  return prefs?.levels[id] ?? (parent === undefined ? undefined : prefs?.levels[parent]) ?? 'all';
}

/** When the place's mute ends; nothing while it isn't muted. */
export function useMutedUntil(id: string): number | undefined {
  const { data: until } = useQuery('notifications.prefs', undefined, {
    pick: ({ muted }) => muted[id] ?? null,
  });
  return useDeadline(until) ? (until ?? undefined) : undefined;
}

export const useMuted = (id: string) => useMutedUntil(id) !== undefined;
