/*
 * Checks key bindings from their text form to what a running shell does with them. The first tests
 * call the pure functions that parse, record and display a binding. The later ones launch a test
 * shell, change its settings and call state, press faked keys, and read the commands that reach
 * the page.
 */
import { expect, test } from 'vitest';
import {
  bindingKeys,
  modifiersAccelerator,
  parseBinding,
  prettyBinding,
  toAccelerator,
} from '#app/keys/binding.ts';
import { createShellTest } from '#app/testing/launch.ts';

// "CommandOrControl" becomes meta on a Mac and ctrl elsewhere. One unknown piece voids the whole
// binding, even beside a valid modifier.
test.each([
  ['CommandOrControl+Shift+M', 'mac', { key: 'M', mods: ['meta', 'shift'] }],
  ['CommandOrControl+Shift+M', 'linux', { key: 'M', mods: ['ctrl', 'shift'] }],
  ['Shift', 'linux', { key: undefined, mods: ['shift'] }],
  ['Alt+num5', 'linux', { key: 'Numpad5', mods: ['alt'] }],
  ['Ctrl+Nonsense', 'linux', undefined],
  ['', 'linux', undefined],
] as const)('the binding "%s" on %s', (accelerator, system, expected) => {
  expect(parseBinding(accelerator, system)).toEqual(expected);
});

// Each row holds the event, the Mac flag, the binding with its key, and the modifiers alone. A
// bare "ShiftLeft" carries no shift flag, so its code alone has to make it count as Shift.
test.each([
  [{ code: 'KeyK', ctrlKey: true }, false, 'CommandOrControl+K', 'CommandOrControl'],
  [{ code: 'KeyK', metaKey: true }, false, 'Super+K', 'Super'],
  [
    { code: 'KeyK', metaKey: true, ctrlKey: true },
    true,
    'CommandOrControl+Control+K',
    'CommandOrControl+Control',
  ],
  [{ code: 'ShiftLeft' }, false, undefined, 'Shift'],
  [
    { code: 'Digit1', control: true, alt: true },
    false,
    'CommandOrControl+Alt+1',
    'CommandOrControl+Alt',
  ],
  [{ code: 'KeyA' }, false, 'A', undefined],
])('the press %o is recorded (mac: %s)', (event, mac, accelerator, modifiers) => {
  expect(toAccelerator(event, mac)).toBe(accelerator);
  expect(modifiersAccelerator(event, mac)).toBe(modifiers);
});

test('a binding is shown as it stands on the keys', () => {
  expect(prettyBinding('CommandOrControl+Shift+M', true)).toBe('⌘⇧M');
  expect(prettyBinding('CommandOrControl+Shift+M', false)).toBe('Ctrl+Shift+M');
  expect(bindingKeys('Super+num5', false)).toEqual(['Win', 'Num 5']);
});

const call = { channel: 'Lounge', muted: false, deafened: false };

async function launch() {
  const shell = createShellTest();
  await shell.start();
  const setVoice = async (voice: object | null) => {
    await shell.page().call('shell.setVoice', voice);
    // The hook is loaded on demand.
    await shell.time.advance(0);
  };
  return { ...shell, setVoice };
}

test('a key held during a call sends down and up, and its release when the call ends', async () => {
  const { change, setVoice, keys, commands } = await launch();
  // A binding outside a call must not start the hook.
  await change({ pushToTalkShortcut: 'Control+Shift' });
  expect(keys.hooked()).toBe(false);

  await setVoice(call);
  // The right-hand key counts as Control too, but Shift is still missing, so nothing is sent.
  keys.down('CtrlRight');
  expect(commands()).toEqual([]);
  keys.down('Shift');
  // Saving a draft runs the settings code in the middle of the hold, which must cause neither an
  // "up" nor a second "down".
  await change({ drafts: { c1: 'typed meanwhile' } });
  expect(commands()).toEqual([{ type: 'push-to-talk', down: true }]);

  // Shift stays down throughout: losing Control ends the hold, the left Control begins it again,
  // and the end of the call closes it.
  keys.up('CtrlRight');
  keys.down('Ctrl');
  await setVoice(null);
  expect(commands().slice(1)).toEqual([
    { type: 'push-to-talk', down: false },
    { type: 'push-to-talk', down: true },
    { type: 'push-to-talk', down: false },
  ]);
  expect(keys.hooked()).toBe(false);
});

test('global shortcuts control the call, and are registered anew only when they changed', async () => {
  const { change, setVoice, keys, commands } = await launch();
  await setVoice(call);
  keys.shortcut('CommandOrControl+Shift+M');
  expect(commands()).toEqual([{ type: 'toggle-mute' }]);

  // Another app takes it: only a new registration would notice.
  keys.taken.add('CommandOrControl+Shift+M');
  // A draft must not register the shortcuts anew, or the taken key would drop out of the list.
  await change({ drafts: { c1: 'typed' } });
  expect(keys.registered()).toContain('CommandOrControl+Shift+M');

  // Changing one shortcut registers them all again, so the taken one is now refused and missing.
  await change({ cameraShortcut: 'Alt+C' });
  expect(keys.registered()).toEqual([
    'CommandOrControl+Shift+D',
    'CommandOrControl+Shift+E',
    'Alt+C',
  ]);
});

test('without the hook nothing is held, and the page can tell', async () => {
  const { change, setVoice, keys, page } = await launch();
  // Set before the call begins, because the hook is loaded at the first need and then kept.
  keys.hasHook = false;
  await change({ pushToTalkShortcut: 'F5' });
  await setVoice(call);
  expect(await page().call('app.keysStatus')).toEqual({
    ok: true,
    value: { available: false, permitted: true },
  });
});
