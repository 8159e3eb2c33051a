import '#src/testing/watch-renders.ts';

import { expect, test } from 'vitest';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { untilCalm } from '#src/testing/watch-renders.ts';
import { setHeaderPanel } from '#src/workspace/header-panel.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { setSidePanel } from '#src/workspace/side-panel.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

test('who wanders from channel to channel all day leaves nothing behind', async () => {
  const { serverId: room, idOf } = await openWorkspace();
  const channels = ['general', 'garden'].map(idOf);

  async function wander(rounds: number) {
    for (let round = 0; round < rounds; round++) {
      for (const channelId of channels) {
        openPlace({ room, channelId });
        await nextFrame();
        setSidePanel(round % 2 ? { kind: 'search', room, query: 'beans' } : undefined);
        setHeaderPanel(round % 3 ? { panel: 'inbox', channelId } : undefined);
        await nextFrame();
      }
    }
    setSidePanel(undefined);
    setHeaderPanel(undefined);
    await untilCalm();
  }

  const left = countLeftovers();
  await wander(4);
  const shown = left();
  await wander(12);
  expect(left()).toEqual(shown);
});
