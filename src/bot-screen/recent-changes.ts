/** What the person changes while a bot has their leave, so that it doesn't have to look again. */
import { screen } from '#src/bot-screen/screen.ts';
import type { AgentChange } from '#weftkit/core/page/observe/registry.ts';

export type RecentChange = Pick<
  AgentChange,
  'ref' | 'label' | 'key' | 'value' | 'previous' | 'source'
>;

const KEPT = 40;

/** Each reply has a list of its own, which goes with it. */
export function keepRecentChanges() {
  let changes: RecentChange[] = [];
  const stop = screen.subscribe(({ ref, label, key, value, previous, source }) => {
    if (source === 'agent') return;
    const change = { ref, ...(label !== undefined && { label }), key, value, previous, source };
    changes = [...changes, change].slice(-KEPT);
  });
  return {
    stop,
    take() {
      const taken = changes;
      changes = [];
      return taken;
    },
  };
}
