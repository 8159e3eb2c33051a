/*
 * Opens a project and lets an agent try everything from three starting points: the page as it
 * stands, the project opened anew, and the cards.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { tryEverything } from '#src/bot-screen/testing/try-everything.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { CARDS } from '#src/workspace/place-store.ts';

test('nor does anything that it does in a project', async () => {
  const { serverId, idOf } = await openWorkspace();
  const project = { room: serverId, channelId: idOf('Repair café, March') };
  openPlace(project);
  // The first starting point does nothing, so the project has to be on the page before the trying
  // begins.
  await expect.element(page.getByRole('region', { name: 'Project workspace' })).toBeVisible();
  const { doings, vain, missing } = await tryEverything(
    [() => {}, () => openPlace(project), () => openPlace({ room: serverId, channelId: CARDS })],
    { isMeant: (element) => !element?.closest('[aria-label="Places"]') },
  );
  // The soft checks let the last one run too, so one run reports all three lists.
  expect.soft(vain).toEqual([]);
  expect.soft(missing).toEqual([]);
  expect(doings).toEqual([]);
});
