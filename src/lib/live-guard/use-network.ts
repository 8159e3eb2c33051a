import { useSyncExternalStore } from 'react';
import { streamStatus } from '#src/lib/backend/link.ts';
import { useBrowserOnline } from '#storybook/src/hooks/use-browser-online.ts';

/** Whether the system has a network and the backend can be heard. */
export function useNetwork(): boolean {
  const online = useBrowserOnline();
  const down = useSyncExternalStore(streamStatus.subscribe, streamStatus.down);
  return online && !down;
}
