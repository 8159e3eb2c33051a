/** Whether something lies over the open place, such as a call: then nobody's pointer belongs there. */
import { useEffect, useSyncExternalStore } from 'react';
import { createWatchers } from '#common/watchers.ts';

const watchers = createWatchers();
let covers = 0;

function add(more: number) {
  covers += more;
  watchers.notify();
}

/** For the screen that does so. */
export function useCoversPlace() {
  useEffect(() => {
    add(1);
    return () => add(-1);
  }, []);
}

export const usePlaceCovered = () => useSyncExternalStore(watchers.add, () => covers > 0);
