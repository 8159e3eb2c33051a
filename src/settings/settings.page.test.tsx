/*
 * Drives the settings dialog as a person would, by pressing and typing in a browser page.
 * `openWorkspace` sets up the surroundings, and features passed as `further` add pages and
 * sections made for one test. `openSettings` works from outside React, so a test can go straight
 * to a page. Much of what is checked is where the search lands, where the focus goes, and which
 * server or field a save belongs to. The last test mounts a text field by itself.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { closeSettings, openSettings } from '#src/settings-state.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { getPrefs, setPrefsSource } from '#src/voice-prefs.ts';
import { getPlace, usePlace } from '#src/workspace/place.ts';
import type { Feature } from '#src/workspace/regions.ts';
import { SettingRow } from '#storybook/src/components/app/settings/setting-row.tsx';
import { SettingShortcut } from '#storybook/src/components/app/settings/setting-shortcut.tsx';
import { SettingText } from '#storybook/src/components/app/settings/setting-text.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

const search = () => page.getByRole('searchbox', { name: 'Search settings' });
const Row = () => <SettingRow label="Rename it" anchor="rename" />;
/**
 * Takes both key down and key up, so one check covers the two.
 */
const pressed = vi.fn();
const Horn = () => (
  <SettingShortcut
    id="horn"
    label="Sound the horn"
    keys={['Ctrl', 'H']}
    onKeyDown={pressed}
    onKeyUp={pressed}
  />
);
/**
 * The row that the dialog has lit up, or null while there is none.
 */
const landed = () => document.querySelector('[data-landed]');
const heading = (name: string) => page.getByRole('heading', { name, exact: true });

test('the search leads to a row, which lights up, and says so when there is none', async () => {
  const save = vi.fn();
  // Saves end in the mock and the source reports no changes, so the value read back at the end was
  // set on this side.
  setPrefsSource({ watch: () => () => {}, save, note() {} });
  await openWorkspace();
  openSettings();

  await press(search());
  // `volume` and `message` both belong to the row for message sounds, but `x` must match too, so
  // nothing is found. The answer shows single blanks and keeps the capitals.
  await type('VOLUME  message x');
  await expect.element(page.getByText('Nothing for "VOLUME message x"')).toBeVisible();
  // The first Escape empties the search and leaves the dialog open; the one at the end closes it.
  await pressKeys('Escape');
  await expect.element(search()).toHaveValue('');

  await type('volume');
  await expect.element(heading('Results')).toBeVisible();
  await pressKeys('Enter');
  await expect.element(heading('Notifications')).toBeVisible();
  // The label doesn't contain `volume`, so the row was found by its keywords. The expected value
  // is the anchor derived from `messageSounds`.
  await expect.poll(landed).toHaveAttribute('data-setting', 'message-sounds');

  // Forgets earlier saves, so that the single call below is the switch's own.
  save.mockClear();
  await press(page.getByRole('switch', { name: 'Message sounds' }));
  expect(save).toHaveBeenCalledExactlyOnceWith({ messageSounds: false });
  expect(getPrefs().messageSounds).toBe(false);

  await pressKeys('Escape');
  await expect.element(search()).not.toBeInTheDocument();
});

test.each([
  ['server-audit', 'Export'],
  ['server-roles', 'Manage roles and permissions'],
] as const)('beside the list of pages, what a row of "%s" says has room', async (id, text) => {
  await openWorkspace({ width: 780, channels: ['keys'] });
  openSettings(id);
  const row = await page.getByText(text, { exact: true }).last().findElement();
  // Until the fonts are there, the text could have another width and wrap differently.
  await document.fonts.ready;
  // It stays in one line.
  expect(row.getBoundingClientRect().height).toBeLessThan(40);
});

test('Enter leads to a row that still loads when its page opens', async () => {
  await openWorkspace({ channels: ['keys'] });
  openSettings();
  await press(search());
  await type('revoke');
  await pressKeys('Enter');
  // Looked up again at each poll, because the row isn't in the document until its data has loaded.
  const row = () => document.querySelector('[data-setting="server-invites"]');
  await expect.poll(row).toHaveAttribute('data-landed');
  closeSettings();
});

test('whoever looks a shortcut up sees its keys, and records none over them', async () => {
  // Brings no page of its own: `page` adds the section to Appearance.
  const further: Feature = {
    settingsSections: {
      appearance: {
        page: 'appearance',
        View: Horn,
        rows: [{ anchor: 'horn', label: 'Sound the horn' }],
      },
    },
  };
  await openWorkspace({ further });
  openSettings();
  await press(search());
  await type('horn');
  await press(page.getByRole('button', { name: 'Sound the horn' }));
  await expect.element(heading('Appearance')).toBeVisible();
  // The focus is on the row and not yet on the button that records keys, so Backspace goes
  // unrecorded.
  await expect.poll(landed).toHaveFocus();
  await pressKeys('Backspace');
  expect(pressed).not.toHaveBeenCalled();

  // One step further the button has the focus, and now it does wait for keys.
  await pressKeys('Tab');
  await expect.element(page.getByText('Press keys…')).toBeVisible();
  closeSettings();
});

test('a feature brings a page by its sections, and each shows only where it applies', async () => {
  const further: Feature = {
    settingsPages: { 'server-apps': { label: 'Sheds', icon: () => null, group: 'server' } },
    settingsSections: {
      'server-apps': {
        page: 'server-apps',
        View: Row,
        applies: ({ server }) => !!server,
        rows: [{ anchor: 'rename', label: 'Rename it' }],
      },
    },
  };
  await openWorkspace({ further });
  openSettings('server-apps', 'rename');
  await expect.element(heading('Sheds')).toBeVisible();
  await expect.poll(landed).toHaveTextContent('Rename it');

  const pages = page.getByRole('navigation', { name: 'Settings' });
  // The row is lit up without taking the focus, which is on the page's button in the list.
  await expect.element(pages.getByRole('button', { name: 'Sheds' })).toHaveFocus();

  // Among the direct messages there is no server, so `applies` turns false, and the page and its
  // search row have to go together.
  location.hash = '/channels/dms';
  await expect.element(heading('Sheds')).not.toBeInTheDocument();
  await press(search());
  await type('rename');
  await expect.element(page.getByText('Nothing for "rename"')).toBeVisible();
  closeSettings();
});

test("a server's page closes when another server takes its place, and says nothing to that one", async () => {
  const renamed = vi.fn();
  const further: Feature = {
    settingsPages: { 'server-apps': { label: 'Sheds', icon: () => null, group: 'server' } },
    settingsSections: {
      'server-apps': {
        page: 'server-apps',
        // `onSave` holds the server name of its render, so each call tells which server the text
        // would have gone to.
        View() {
          const name = usePlace(({ server }) => server?.name ?? '');
          const onSave = (to: string) => renamed(name, to);
          return <SettingText id="name" label="Shed" max={9} value={name} onSave={onSave} />;
        },
      },
    },
  };
  const { serverId } = await openWorkspace({ further, channels: ['boats'] });
  openSettings('server-apps');
  // Three presses select the whole text, so typing replaces it. The new text is still unsaved when
  // the server goes.
  await press(page.getByRole('textbox', { name: 'Shed' }), { times: 3 });
  await type('Oars');
  await rpc.servers.remove({ serverId });
  await expect.element(search()).not.toBeInTheDocument();
  await expect.poll(() => getPlace().server?.name).toBe('Harbour Lane Workshop');
  // A save under `Rowing` is let through; one under another name, such as that of the server that
  // took its place, fails the test.
  expect(renamed.mock.calls.filter(([name]) => name !== 'Rowing')).toEqual([]);

  // Their own pages are the same everywhere.
  openSettings('notifications');
  location.hash = `/channels/${getPlace().servers?.at(-1)?._id}`;
  await expect.element(heading('Notifications')).toBeVisible();
  closeSettings();
});

test('whoever unmutes one place goes on with the next', async () => {
  const { serverId } = await openWorkspace({ channels: ['water', 'oars', 'boats'] });
  const { channels = [] } = (await rpc.servers.get({ serverId })) ?? {};
  // Each mute is awaited, and an hour is long enough that none runs out during the test.
  for (const { _id: id } of channels) await rpc.notifications.mute({ id, minutes: 60 });
  openSettings('notifications');
  const unmute = page.getByRole('button', { name: /^Unmute/ });
  await expect.poll(() => unmute.elements().length).toBe(channels.length);
  // Kept as elements, because a locator would look again and find another button first once the
  // first row is gone.
  const [first, second] = unmute.elements();
  const volume = page.getByRole('slider', { name: 'Sound volume' });
  // Puts the focus just before the list, so that one Tab reaches the first button.
  await press(volume);
  expect(volume.element().ariaValueText).toMatch(/^\d+%$/);
  await pressKeys('Tab');
  expect(document.activeElement).toBe(first);
  await pressKeys('Enter');
  // The pressed button disappears with its row. Unless the focus is moved on, it is lost and the
  // keyboard has to start over.
  await expect.poll(() => document.activeElement).toBe(second);
  closeSettings();
});

test('a text is saved once the person leaves it, and stays in the field when that fails', async () => {
  const onSave = vi.fn(async () => true);
  const row = (value: string) => (
    <SettingsSection title="You">
      <SettingText id="name" label="Name" max={10} value={value} onSave={onSave} />
    </SettingsSection>
  );
  const { update, unmount } = mount(row('Ann'));
  const field = page.getByRole('region', { name: 'You' }).getByRole('textbox', { name: 'Name' });
  await press(field, { times: 3 });
  // Without its blanks this is `Ann`, the value already there, so nothing is saved.
  await type(' Ann ');
  await pressKeys('Enter');
  expect(onSave).not.toHaveBeenCalled();

  await press(field, { times: 3 });
  // The field holds ten characters, which leaves `Ann Marie ` with its blank at the end. The blank
  // is cut off for saving but stays in the field, although the value passed in is still `Ann`.
  await type('Ann Marie of Greenland');
  await pressKeys('Enter');
  expect(onSave).toHaveBeenCalledExactlyOnceWith('Ann Marie');
  await expect.element(field).toHaveValue('Ann Marie ');

  // A new value from outside replaces what the field showed.
  update(row('Bob'));
  await expect.element(field).toHaveValue('Bob');

  await press(field, { times: 3 });
  await type('Cleo');
  // Neither Enter nor a move of the focus came before this, so the unmounting itself has to save
  // the text.
  unmount();
  expect(onSave).toHaveBeenLastCalledWith('Cleo');
});
