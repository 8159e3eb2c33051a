/*
 * Opens and closes the card, the computer and the setup of a bot many times, and compares what is
 * still held after a few rounds with what is held after many. Comparing two counts, rather than
 * expecting zero, leaves room for what the workspace itself keeps and for what is set up once at
 * the first opening. Whatever leaks per opening makes the second count larger.
 */
import '#src/testing/watch-renders.ts';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { countWatchers } from '#src/testing/count-watchers.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { untilCalm } from '#src/testing/watch-renders.ts';
import { offer } from '#src/workspace/features.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { countLeftovers, countTimers } from '#weftkit/testing/leftovers.ts';

test('200 openings of a card, a computer and a setup leave nothing behind', async () => {
  // Counting starts before the workspace opens, so that nothing it sets up is missed.
  const [watchers, timers, held] = [countWatchers(), countTimers(), countLeftovers()];
  const { serverId: room, idOf } = await openWorkspace({ channels: ['boats'] });
  const channelId = idOf('boats');
  openPlace({ room, channelId });
  await rpc.bots.command({ channelId, text: '/bot --ttl 30d keep our oars' });
  const [bot] = await rpc.bots.mine();
  const row = page
    .getByRole('complementary', { name: 'Members' })
    .getByRole('button', { name: bot?.name ?? '' });
  await expect.element(row).toBeVisible();
  const openings = [
    () => (row.element() as HTMLElement).click(),
    () => offer('openBotComputer')?.(bot?.id ?? ''),
    () => offer('setUpBot')?.(channelId),
  ];

  async function openAll(rounds: number) {
    for (let round = 0; round < rounds; round++) {
      for (const open of openings) {
        await open();
        await expect.poll(() => document.querySelector('[role=dialog]')).not.toBeNull();
        // Sent straight to the focused element, and bubbling, so that a dialog listening further
        // up hears it. The next opening must not start before this dialog has gone.
        document.activeElement?.dispatchEvent(
          new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }),
        );
        await expect.poll(() => document.querySelector('[role=dialog]')).toBeNull();
      }
    }
    await untilCalm();
    return { timers: timers(), left: { ...held(), watchers: watchers() } };
  }

  // 4 rounds of 3 openings make 12, and the next 66 rounds add 198. A single leftover per round
  // would show as 66 more.
  const few = await openAll(4);
  const many = await openAll(66);
  expect(many.left).toEqual(few.left);
  // Some come and go at any time.
  expect(many.timers).toBeLessThan(few.timers + 50);
});
