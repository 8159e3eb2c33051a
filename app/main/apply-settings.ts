import { registerShortcuts } from '#app/keys/call-keys.ts';
import type { Platform } from '#app/platform/platform.ts';
import type { Shell } from '#app/shell.ts';
import type { Settings } from '#app/stores/settings.store.ts';
import type { Updates } from '#app/updates.ts';

/** Passes a value on only when it differs from the one before. */
function onlyChanges<Value>(apply: (value: Value) => void) {
  let last: string | undefined;
  return (value: Value) => {
    const next = JSON.stringify(value);
    if (next === last) return;
    last = next;
    apply(value);
  };
}

/**
 * Gives the function that carries out the desktop's share of the settings.
 *
 * Drafts are settings too, so it runs at every pause in somebody's typing.
 */
export function createApplySettings(
  { app, desktop, keys }: Platform,
  shell: Shell,
  updates: Updates,
) {
  const setTheme = onlyChanges(desktop.setTheme);
  const setLoginItem = onlyChanges((open: boolean) => {
    if (app.packaged) app.setLoginItem(open);
  });
  const setShortcuts = onlyChanges((shortcuts: Parameters<typeof registerShortcuts>[2]) => {
    registerShortcuts(keys, shell, shortcuts);
    shell.refreshMenus();
  });

  return (settings: Settings) => {
    const { muteShortcut, deafenShortcut, disconnectShortcut, cameraShortcut } = settings;
    setTheme(settings.theme);
    updates.setUpdateChannel(settings.updateChannel);
    setLoginItem(settings.openAtLogin);
    setShortcuts({ muteShortcut, deafenShortcut, disconnectShortcut, cameraShortcut });
  };
}
