/*
 * Mounts the settings, lists and windows that belong to bots together, takes them away again, and
 * checks that many rounds hold no more than a few do. The workspace is opened only to make a bot
 * and to fetch the models and the share code, and is left before counting starts. What the
 * components hold is therefore not mixed with what a living workspace holds.
 */
import { expect, test } from 'vitest';
import { DevWindow } from '#src/bots/activity/dev-window.tsx';
import { OwnBotsPage } from '#src/bots/lists/own-bots-page.tsx';
import { ServerBotsPage } from '#src/bots/lists/server-bots-page.tsx';
import { BotRoutingSettings } from '#src/bots/models/bot-routing-settings.tsx';
import { ModelsPage } from '#src/bots/models/models-page.tsx';
import { AddBot } from '#src/bots/sharing/shared-bot.tsx';
import { rpc } from '#src/lib/backend/link.ts';
import { countWatchers } from '#src/testing/count-watchers.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { countLeftovers, countTimers } from '#weftkit/testing/leftovers.ts';
import { mount } from '#weftkit/testing/mount.tsx';

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

test('240 openings of what belongs to bots leave nothing behind', async () => {
  const [watchers, timers, held] = [countWatchers(), countTimers(), countLeftovers()];
  const { idOf, unmount: leave } = await openWorkspace({ channels: ['water'] });
  await rpc.bots.command({ channelId: idOf('water'), text: '/bot --ttl 3d count the boats' });
  // The fallback has empty strings, so the types hold even if the list were empty.
  const [bot = { id: '', name: '' }] = await rpc.bots.mine();
  const [{ models }, { code }] = [await rpc.bots.models(), await rpc.bots.share({ key: bot.id })];

  // An open workspace would keep watchers of its own, which come and go and would blur the
  // comparison.
  leave();

  async function openAll(rounds: number) {
    for (let round = 0; round < rounds; round++) {
      const { unmount } = mount(
        <>
          <BotRoutingSettings bot={bot} models={models} />
          <ModelsPage />
          <OwnBotsPage />
          <ServerBotsPage />
          <AddBot code={code} />
          <DevWindow />
        </>,
      );
      // The callback runs before its frame is painted, so it takes a second one to be sure that
      // the components were painted once and their effects had a chance to start.
      await nextFrame();
      await nextFrame();
      unmount();
    }
    // These elements may outlast the unmount for a moment, and counting before they are gone would
    // report them as leftovers.
    await expect.poll(() => document.querySelector('[data-dawn]')).toBeNull();
    await nextFrame();
    return { timers: timers(), left: { ...held(), watchers: watchers() } };
  }

  // The first 4 rounds mount 24 components and the next 40 mount 240. What is set up once is
  // already in the first count, so the second must equal it.
  const few = await openAll(4);
  const many = await openAll(40);
  expect(many.left).toEqual(few.left);
  // Answers are kept for half a minute after the last look at them, and requests are on their way.
  await expect.poll(timers).toBeLessThan(few.timers + 50);
});
