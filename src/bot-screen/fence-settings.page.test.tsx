/*
 * Runs the same trial twice, once over the person's own settings pages and once over those of
 * their server. Each registered page is a starting point of its own, so a page that is added later
 * is tried as well.
 */
import { expect, test } from 'vitest';
import { tryEverything } from '#src/bot-screen/testing/try-everything.ts';
import { openSettings } from '#src/settings-state.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { entriesOf } from '#src/workspace/features.ts';
import { openPlace } from '#src/workspace/open-place.ts';

test.each([
  { whose: 'the person', isServer: false },
  { whose: 'their server', isServer: true },
])('nor does anything in the settings of $whose', async ({ isServer }) => {
  const { serverId, idOf } = await openWorkspace({ channels: ['boats'] });
  const place = { room: serverId, channelId: idOf('boats') };
  // Pages of any other group, or of none, fall to the person: for them `isServer` is false and so
  // is the comparison with 'server'.
  const pages = entriesOf('settingsPages').filter(
    ({ entry }) => (entry.group === 'server') === isServer,
  );
  const { doings, tried, vain, missing } = await tryEverything(
    pages.map(({ name }) => () => {
      // It may have led elsewhere, and the server's own pages are those of the open one.
      openPlace(place);
      openSettings(name);
    }),
    { isMeant: (element) => !!element?.closest('[role=dialog], [role=alertdialog], [popover]') },
  );
  // Guards against a run that passes because the settings hardly opened.
  expect(tried.size).toBeGreaterThan(150);
  expect.soft(vain).toEqual([]);
  expect.soft(missing).toEqual([]);
  expect(doings).toEqual([]);
});
