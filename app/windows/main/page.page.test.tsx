/*
 * Draws the whole window page in a browser against a fake shell, put together the way the program
 * does it. Tests change the shell's stores or send commands, then look at the screen, the address
 * and the calls that came back. `Probe` stands beside the page and prints the theme and the open
 * settings page, which shows that shared state has changed and not just one component. The last
 * two tests connect a real page backend, and that connection outlasts them, so their place at the
 * end matters.
 */
import { createRoot } from 'react-dom/client';
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import { createFakeShell } from '#app/testing/fake-shell.ts';
import { createCommands } from '#app/windows/main/commands.ts';
import { createDesktopBridge } from '#app/windows/main/desktop-bridge.ts';
import { Page } from '#app/windows/main/page.tsx';
import { createSettingsSource } from '#app/windows/main/settings-source.ts';
import { startPageBackend } from '#backend/local/testing/page-backend.ts';
import { setBridge } from '#src/desktop.tsx';
import { connect, reauth, rpc } from '#src/lib/backend/link.ts';
import { useSettingsAt } from '#src/settings-state.ts';
import { signedInBridge } from '#src/testing/signed-in-bridge.ts';
import { savePrefs, usePrefs } from '#src/voice-prefs.ts';
import { offer } from '#src/workspace/features.ts';
import { press } from '#weftkit/testing/gestures.ts';

/**
 * A test that needs special answers or store values passes its own shell, since the settings
 * source and the first drawing already use them.
 */
function draw({ mac = false, shell = createFakeShell().install() } = {}) {
  const settings = createSettingsSource();
  const commands = createCommands();
  setBridge(createDesktopBridge(settings, commands));
  const container = document.body.appendChild(document.createElement('div'));
  const root = createRoot(container);
  root.render(
    <>
      <Page mac={mac} settings={settings} commands={commands} />
      <Probe />
    </>,
  );
  // The tests share one document and one address. Without this a later test would begin with old
  // elements, or at the channel of the former one.
  onTestFinished(() => {
    root.unmount();
    container.remove();
    location.hash = '';
  });
  return shell;
}

/** What other screens would see. */
function Probe() {
  const { theme } = usePrefs();
  const settings = useSettingsAt();
  // Closed settings print as "settings undefined", which a test below relies on.
  return <output hidden>{`theme ${theme}, settings ${settings?.page}`}</output>;
}
const probe = () => document.querySelector('output')?.textContent;
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('the title bar shows the shell state, and its buttons reach the shell', async () => {
  const shell = draw();
  await expect.element(button('Back')).toBeDisabled();
  // Looks once without waiting: an unread count that is not there yet must draw no mark.
  expect(page.getByRole('img', { name: 'unread' }).query()).toBeNull();

  shell.change('shell', {
    canGoBack: true,
    unread: 3,
    voice: { channel: 'Lounge', muted: true, deafened: false },
  });
  await expect.element(button('Back')).toBeEnabled();
  await expect.element(page.getByRole('img', { name: '3 unread' })).toBeVisible();
  await expect.element(page.getByTitle('Voice connected: Lounge')).toBeVisible();

  // The button is named after what it would do: the state above is muted but not deafened, hence
  // "Unmute" and "Deafen".
  await press(button('Unmute'));
  await press(button('Deafen'));
  expect(shell.calls.filter(([path]) => path === 'shell.voice')).toEqual([
    ['shell.voice', 'toggle-mute'],
    ['shell.voice', 'toggle-deafen'],
  ]);
});

test('the client waits for the settings, and what cannot be read offers a reload', async () => {
  const shell = createFakeShell().install();
  // Must be in place before `draw`, as the loading of the settings is what has to fail.
  shell.answers['app.getStore'] = () => {
    throw new Error('The shell is ending');
  };
  draw({ shell });
  await expect.element(page.getByText('Something went wrong')).toBeVisible();
  await expect.element(button('Reload')).toBeVisible();
});

test.each([
  { state: 'barred', said: 'Allow extensions' },
  { state: 'locked', said: /key store/ },
])(
  'who has something to do first is told so while the shell is $state',
  async ({ state, said }) => {
    const shell = draw();
    shell.change('shell', { [state]: true });
    await expect.element(page.getByText(said)).toBeVisible();
    // Taking the state back must be enough for the client to move on, without a reload.
    shell.change('shell', { [state]: false });
    await expect.element(page.getByText(said)).not.toBeInTheDocument();
  },
);

test('commands move the page, and the shell hears where it is', async () => {
  const shell = createFakeShell().install();
  // The link is in the store before the page exists, so it has to survive until the client
  // listens.
  shell.change('shell', { link: '/channels/a' });
  draw({ shell });
  await expect.poll(() => location.hash).toBe('#/channels/a');
  await expect.poll(() => shell.calls).toContainEqual(['shell.setPath', '/channels/a']);
  expect(shell.calls).toContainEqual(['shell.opened', '/channels/a']);

  let pressed: KeyboardEvent | undefined;
  const hear = (event: KeyboardEvent) => {
    pressed = event;
  };
  window.addEventListener('keydown', hear);
  onTestFinished(() => window.removeEventListener('keydown', hear));
  shell.send({ type: 'key', key: 'k', mod: true });
  // The command has become a keyboard event on the window by the time `send` returns, with `mod`
  // as the control key here.
  expect(pressed).toMatchObject({ key: 'k', ctrlKey: true, altKey: false });

  shell.send({ type: 'settings', page: 'shortcuts' });
  await expect.poll(probe).toContain('settings shortcuts');
  // The settings are still open at this point. Following a link has to close them too, or they
  // would cover the channel.
  shell.change('shell', { link: '/channels/b' });
  await expect.poll(() => location.hash).toBe('#/channels/b');
  await expect.poll(probe).toContain('settings undefined');
});

test('a saved preference shows at once and goes to the shell whole', async () => {
  const shell = draw();
  await expect.poll(probe).toContain('theme system');
  // Waits for the path that the page reports on its own. Arriving later, it would take the place
  // of the last call that is checked below.
  await expect.poll(() => shell.calls.some(([path]) => path === 'shell.setPath')).toBe(true);
  savePrefs({ theme: 'dark' });
  await expect.poll(probe).toContain('theme dark');
  // One preference was changed, but the write also holds the untouched shortcut: the shell gets
  // the whole record, not the difference.
  expect(shell.calls.at(-1)).toMatchObject([
    'app.setStore',
    { name: 'settings', value: { theme: 'dark', muteShortcut: 'CommandOrControl+Shift+M' } },
  ]);
});

test('on macOS the client draws the chrome itself, up to the top edge', async () => {
  draw({ mac: true });
  const waiting = page.getByRole('status').filter({ hasText: 'Connecting' });
  await expect.element(waiting).toBeVisible();
  expect(button('Settings').query()).toBeNull();
  // With no title bar above it, the client begins at exactly 0.
  expect(waiting.element().getBoundingClientRect().top).toBe(0);
});

// The last ones: the page stays connected.
test('the title bar offers the settings once there is somebody to show them to', async () => {
  draw();
  await expect.element(button('Back')).toBeVisible();
  // Nobody is signed in yet, so the title bar gets no handler for the settings and leaves the
  // button out.
  expect(button('Settings').query()).toBeNull();

  const backend = await startPageBackend();
  const ann = await backend.newPerson('ann');
  connect(ann.address, signedInBridge);
  // The connected client may draw a button of the same name, so the first one is taken.
  await press(button('Settings').first());
  await expect.poll(probe).toContain('settings profile');
});

test('a link shows the channel that is open already, whatever lies over it', async () => {
  const ann = await (await startPageBackend()).newPerson('ann');
  connect(ann.address, signedInBridge);
  await reauth();
  const shell = draw();
  await expect.element(button('Inbox')).toBeVisible();
  const [bot] = await rpc.bots.reachable();
  // Opens a dialog over the channel without changing the address.
  offer('openBotComputer')?.(bot?.id ?? '');
  const computer = page.getByRole('dialog', { name: `${bot?.name}'s computer` });
  await expect.element(computer).toBeVisible();

  // The link is the present address without its "#", so following it changes no address. The
  // dialog must close all the same, which a mere reaction to address changes would miss.
  shell.change('shell', { link: location.hash.slice(1) });
  await expect.element(computer).not.toBeInTheDocument();
});
