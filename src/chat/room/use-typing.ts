import { useCallback, useMemo, useRef, useSyncExternalStore } from 'react';
import type { Typer } from '#backend/records/typer.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { TYPING_MS, typingClock } from '#storybook/src/lib/typing-clock.ts';

const NOBODY: Typer[] = [];

/** Who is typing in a channel, and the way to say that oneself is. */
export function useTyping(channelId: string | undefined) {
  const enabled = channelId !== undefined;
  const { data } = useQuery('messages.typers', { channelId: channelId ?? '' }, { enabled });
  const typers = (enabled && data) || NOBODY;
  const clock = useMemo(() => typingClock(typers), [typers]);
  const typing = useSyncExternalStore(clock.subscribe, clock.read);
  const told = useRef(Number.NEGATIVE_INFINITY);

  return {
    /** By id: names may be shared, or not be what a person shows as. */
    typing,

    /** Called on every edit; the backend hears of it now and then. */
    notifyTyping: useCallback(() => {
      if (channelId === undefined || performance.now() - told.current < TYPING_MS / 2) return;
      told.current = performance.now();
      rpc.messages.typing({ channelId }).catch(() => {
        // The next edit tells it again.
      });
    }, [channelId]),
  };
}
