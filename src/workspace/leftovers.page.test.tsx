/*
 * Walks through two channels with their threads, the search panel and the inbox, first for 6
 * rounds and then for 150, and compares what is still held after each walk. The short walk is the
 * measure, so whatever is made once and kept doesn't count as left behind.
 */
import '#src/testing/watch-renders.ts';

import { expect, test } from 'vitest';
import { rpc } from '#src/lib/backend/link.ts';
import { countWatchers } from '#src/testing/count-watchers.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { untilCalm } from '#src/testing/watch-renders.ts';
import { setHeaderPanel } from '#src/workspace/header-panel.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { setSidePanel } from '#src/workspace/side-panel.ts';
import { countLeftovers, countTimers } from '#weftkit/testing/leftovers.ts';

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

test('300 changes of channel, thread and panel leave nothing behind', async () => {
  const [watchers, timers, held] = [countWatchers(), countTimers(), countLeftovers()];
  const { serverId: room, idOf } = await openWorkspace();
  const places = await Promise.all(
    ['general', 'garden'].map(async (name) => {
      const channelId = idOf(name);
      const messageId = await rpc.messages.send({ channelId, text: 'Beans?', key: name });
      return { channelId, thread: await rpc.threads.create({ messageId }) };
    }),
  );

  /** Always ends in the same place. */
  async function wander(rounds: number) {
    // Threads open every third round and the inbox every second, so 6 rounds meet each combination
    // once. Rounds 5 and 149 both end in the last channel without a thread.
    for (let round = 0; round < rounds; round++) {
      for (const { channelId, thread } of places) {
        openPlace({ room, channelId, thread: round % 3 ? undefined : thread });
        // Without a frame in between, changes could merge and a panel might never be drawn.
        await nextFrame();
        if (round % 3 === 1) setSidePanel({ kind: 'search', room, query: 'beans' });
        setHeaderPanel(round % 2 ? { panel: 'inbox', channelId } : undefined);
        await nextFrame();
      }
    }
    setSidePanel(undefined);
    setHeaderPanel(undefined);
    await untilCalm();
    return { timers: timers(), left: { ...held(), watchers: watchers() } };
  }

  // 150 rounds over two channels make the 300 changes; one timer lost at each would far exceed the
  // 50 allowed.
  const few = await wander(6);
  const many = await wander(150);
  expect(many.left).toEqual(few.left);
  // Some come and go at any time.
  expect(many.timers).toBeLessThan(few.timers + 50);
});
