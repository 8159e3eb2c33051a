import { useMemo, useSyncExternalStore } from 'react';
import { connectionStore } from '#src/calls/media/connection.ts';
import type { ConnectionStats, SfuClient } from '#src/calls/media/types.ts';

/** How good the way of this call is, while it is on screen. */
export function useConnection(call: SfuClient | undefined): ConnectionStats | undefined {
  const { subscribe, getSnapshot } = useMemo(() => connectionStore(call), [call]);
  return useSyncExternalStore(subscribe, getSnapshot);
}
