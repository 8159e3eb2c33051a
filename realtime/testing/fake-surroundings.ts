import { createWatchers } from '#common/watchers.ts';
import type { Surroundings } from '#realtime/surroundings.ts';

type Event = Parameters<Surroundings['on']>[0];

/** A window that is visible until told otherwise, and whose events are told by the test. */
export function createFakeSurroundings() {
  const watchers = { online: createWatchers(), focus: createWatchers(), visible: createWatchers() };
  let visible = true;

  return {
    visible: () => visible,
    online: () => true,
    on: (event: Event, run: () => void) => watchers[event].add(run),

    tell: (event: Event) => watchers[event].notify(),
    listeners: (event: Event) => watchers[event].size(),
    hide() {
      visible = false;
    },
  };
}
