/*
 * These browser tests look at the workspace as a whole: how little is drawn again when messages
 * come or a column is dragged, how the navigation and side panel fit a narrow window, and how a
 * feature adds its own parts. The tests that count draws first wait until the page is calm, then
 * do one thing inside rendersOf and compare the components it names. A component that wasn't drawn
 * has no entry, so its absence is what gets checked. The module that watches renders is imported
 * first, to be evaluated before those listed below it.
 */
import '#src/testing/watch-renders.ts';

import { Hammer } from 'lucide-react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { live } from '#src/lib/backend/link.ts';
import { openSettings } from '#src/settings-state.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { rendersOf, untilCalm } from '#src/testing/watch-renders.ts';
import { setPrefsSource } from '#src/voice-prefs.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace } from '#src/workspace/place.ts';
import type { Feature } from '#src/workspace/regions.ts';
import { DropdownMenuItem } from '#storybook/src/components/ui/dropdown-menu.tsx';
import { hold, press, pressKeys, type } from '#weftkit/testing/gestures.ts';

const row = (name: string) => page.getByRole('button', { name });

/** Ann's server has 200 channels and 500 members, and she is in "boats". */
async function openLargeServer() {
  const opened = await openWorkspace({ channels: ['boats', 'oars'] });
  const { ann, backend, serverId, idOf } = opened;
  // The 197 channels join "general", "boats" and "oars" to make 200, and the 498 people join Ann
  // and Bob to make 500.
  await backend.growServer(serverId, { channels: 197, people: 498 });
  await expect.poll(() => getPlace().server?.members.length).toBe(500);
  await backend.writeMessages(idOf('boats'), ann.id, 50);
  openPlace({ room: serverId, channelId: idOf('boats') });
  await expect.element(page.getByText('Message 50')).toBeVisible();
  // Draws still under way from opening the channel would otherwise be counted in the first
  // measurement.
  await untilCalm();
  // Read from the query's snapshot, so a test can tell that a message has arrived even when
  // nothing on the screen changes.
  const newest = () => live.query('unread.list').getSnapshot().data?.latest[serverId]?.text;
  return { ...opened, newest };
}

test('in a large server a message draws its line or its channel, and nothing else', async () => {
  const { bob, idOf, newest, serverId } = await openLargeServer();
  const say = (channel: string, text: string) =>
    bob.messages.send({ channelId: idOf(channel), text, key: text });

  // The first message turns the mark of "oars" from false to true, which draws that one row once.
  const first = await rendersOf(async () => {
    await say('oars', 'Rain!');
    await expect.element(row('Unread oars')).toBeVisible();
  });
  expect(first.ListedChannel).toBe(1);
  for (const other of ['Message', 'ChannelList', 'AppShell', 'ServerHeader', 'MemberColumn']) {
    expect(first, other).not.toHaveProperty(other);
  }

  // "oars" is unread already, so its mark stays true through all 50 messages and the row has no
  // reason to be drawn. As nothing visible changes, the end is known by polling for the newest
  // text.
  const later = await rendersOf(async () => {
    for (let count = 1; count <= 50; count++) await say('oars', `Rain ${count}`);
    await expect.poll(newest).toBe('Rain 50');
  });
  for (const none of ['ListedChannel', 'Message', 'HeaderPins']) {
    expect(later, none).not.toHaveProperty(none);
  }

  // "boats" is open, so its mark stays off while the new line appears. Waiting for calm inside the
  // measurement counts late draws too.
  const here = await rendersOf(async () => {
    await say('boats', 'Boats away');
    await expect.element(page.getByText('Boats away')).toBeVisible();
    await untilCalm();
  }, 'OpenRoom');
  expect(here).toEqual({});

  // Opened without a press on its row, which is far down a list of 200, so the list has to scroll
  // there by itself.
  openPlace({ room: serverId, channelId: idOf('channel-150') });
  const opened = page.getByRole('navigation').getByRole('button', { name: 'channel-150' });
  await expect.element(opened).toBeInViewport();
});

test("dragging a column's edge draws nothing that is in the columns, and saves once", async () => {
  const save = vi.fn();
  // Set before the workspace opens, so that its saves go to the spy.
  setPrefsSource({ watch: () => () => {}, save, note() {} });
  // Where the person is was saved, too.
  const saved = () => save.mock.calls.flatMap(([{ panelWidths }]) => panelWidths ?? []);
  await openWorkspace();
  await untilCalm();
  const edge = page.getByRole('separator', { name: 'Resize the sidebar' });
  const { x, y } = edge.element().getBoundingClientRect();
  const held = await hold({ x: x + 1, y: y + 300 });
  const drawn = await rendersOf(async () => {
    // Twenty steps of 2 pixels widen the column by 40.
    for (let step = 1; step <= 20; step++) await held.moveBy(2, 0);
  });
  await held.release();

  // The columns must really have followed the drag, or the absences checked next would prove
  // nothing.
  expect(drawn.Columns).toBeGreaterThan(10);
  for (const other of ['ChannelList', 'Screen', 'WithRoom']) {
    expect(drawn, other).not.toHaveProperty(other);
  }
  expect(saved()).toHaveLength(1);
  const { navigation } = saved()[0] ?? {};
  // A precision of -1 allows a difference of less than 5, so anything between 275 and 285 passes.
  expect(navigation).toBeCloseTo(280, -1);

  // Dragged shut, it comes back as wide as it was.
  const again = await hold({ x: navigation + 6, y: 300 });
  // The two moves add up to 220 pixels, which from about 280 would leave some 60, and at that the
  // column shuts.
  await again.moveBy(-100, 0);
  await again.moveBy(-120, 0);
  await again.release();
  // By key: the button is still moving to where the column was.
  (await row('Show the sidebar').findElement()).focus();
  await pressKeys('Enter');
  await expect.poll(() => document.activeElement?.closest('nav')).toBeTruthy();
  await expect.element(edge).toHaveAttribute('aria-valuenow', String(navigation));
  // Shutting the column and showing it again saved no width, so the one from the first drag still
  // holds.
  expect(saved()).toHaveLength(1);
});

test('navigation that lies over the channel is as wide as people like it', async () => {
  await openWorkspace({ width: 480 });
  await press(row('Toggle sidebar'));
  const navigation = await page.getByRole('dialog', { name: 'Navigation' }).findElement();
  // At a window width of 480 the navigation is a dialog, so its width is measured there and not on
  // a column.
  expect(navigation.clientWidth).toBeGreaterThan(240);
});

test('a panel that rises over a narrow window never has that scroll', async () => {
  const { bob, idOf } = await openWorkspace({ width: 480, channels: ['boats'] });
  const thread = await bob.threads.create({
    messageId: await bob.messages.send({ channelId: idOf('general'), text: 'Oars' }),
  });
  const frame = page.getByRole('main').element().closest('[style*=fixed]') as HTMLElement;
  const seen = new Set<number>();
  // Measured at each change of the frame's content, because an overflow that lasts only while the
  // panel rises would be gone by the end.
  const changes = new MutationObserver(() => seen.add(frame.scrollHeight - frame.clientHeight));
  changes.observe(frame, { childList: true, subtree: true });
  openPlace({ room: getPlace().sid ?? '', channelId: idOf('general'), thread });
  await expect.element(page.getByRole('complementary', { name: 'Side panel' })).toBeVisible();
  changes.disconnect();
  // Exactly one value, 0, means that changes were seen and none of them overflowed. Had nothing
  // been observed, the set would be empty and this would fail.
  expect([...seen]).toEqual([0]);
});

test('a feature fills the places that were empty, and the frame knows nothing of it', async () => {
  // One feature puts something into many regions at once. Its screen wraps what would otherwise
  // stand there, and its settings section names the page 'apps', which it adds itself.
  const further: Feature = {
    screens: { project: ({ otherwise }) => <div data-testid="around">{otherwise}</div> },
    channelHeader: { schedule: () => <button type="button">Plane a board</button> },
    channelMenu: {
      archive: ({ channel }) => <DropdownMenuItem>Sand {channel.name}</DropdownMenuItem>,
    },
    channelKinds: { project: { icon: Hammer } },
    switcherRows: { project: () => ({ label: 'Build a shed', icon: Hammer, onRun: () => {} }) },
    settingsPages: { apps: { label: 'Your tools', icon: Hammer, group: 'Bots' } },
    settingsSections: { apps: { page: 'apps', View: () => 'One plane, sharp' } },
    offers: { startProject: () => {} },
  };
  await openWorkspace({ further });

  await expect.element(row('New project')).toBeVisible();
  await expect.element(row('Plane a board')).toBeVisible();
  const around = page.getByTestId('around');
  // Looked for inside the wrapper, which shows that the usual welcome is kept within the feature's
  // screen and not replaced.
  await expect.element(around.getByText('Say hello and find your way around')).toBeVisible();
  await press(row('general'), { button: 'right' });
  await expect.element(page.getByRole('menuitem', { name: 'Sand general' })).toBeVisible();
  // Escape closes the channel's menu first, so that the shortcut opens the switcher from the
  // workspace.
  await pressKeys('Escape', 'Control+k');
  await type('shed');
  await expect.element(page.getByRole('option', { name: 'Build a shed' })).toBeVisible();
  await pressKeys('Escape');
  openSettings('apps');
  await expect.element(page.getByText('One plane, sharp')).toBeVisible();
});
