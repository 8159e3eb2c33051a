/** Keeps the desktop in step with the shell's state and the person's settings. */
import type { Unread } from '#app/desktop/unread.ts';
import type { ShowOnDiscord } from '#app/discord-presence.ts';
import { createPushKeys, registerShortcuts } from '#app/keys/call-keys.ts';
import type { Platform } from '#app/platform/platform.ts';
import type { AppContext } from '#app/runtime/index.ts';
import type { Shell } from '#app/shell.ts';
import type { Settings } from '#app/stores/settings.store.ts';
import type { Updates } from '#app/updates.ts';
import { createReleases, type Release } from '#common/releases.ts';

/** Passes a value on only when it differs from the one before. */
function onlyChanges<Value>(apply: (value: Value) => void) {
  // Undefined equals no JSON text, so the first value gets through.
  let last: string | undefined;
  return (value: Value) => {
    // Compared as text, because the shortcuts arrive in a new object each time and would never be
    // identical.
    const next = JSON.stringify(value);
    if (next === last) return;
    last = next;
    apply(value);
  };
}

type Features = {
  shell: Shell;
  unread: Unread;
  updates: Updates;
  showOnDiscord: ShowOnDiscord | undefined;
};

/**
 * Two sources drive this: the shell's state and the stored settings. Steps that depend on both,
 * such as held keys and Discord, run from either. The returned release ends both subscriptions and
 * gives the global shortcuts back.
 */
export function followChanges(
  context: AppContext,
  { app, desktop, keys }: Platform,
  { shell, unread, updates, showOnDiscord }: Features,
): Release {
  const holdKeys = createPushKeys(keys, context.keys, shell);
  const releases = createReleases();
  let { path } = shell.state;

  function updateDiscord() {
    const { discordActivity, discordInvite } = shell.settings;
    // With the setting off, null is passed instead of skipping the call, so switching it off is
    // passed on too.
    showOnDiscord?.(discordActivity ? shell.state.activity : null, discordInvite);
  }

  const setTheme = onlyChanges(desktop.setTheme);
  const setLoginItem = onlyChanges((open: boolean) => {
    if (app.packaged) app.setLoginItem(open);
  });
  // Registering releases every shortcut first, and another app may have taken one since, so this
  // must not run for unrelated changes.
  const setShortcuts = onlyChanges((shortcuts: Parameters<typeof registerShortcuts>[2]) => {
    registerShortcuts(keys, shell, shortcuts);
    shell.refreshMenus();
  });

  // Drafts are settings too, so this runs at every pause in somebody's typing.
  function applySettings(settings: Settings) {
    const { muteShortcut, deafenShortcut, disconnectShortcut, cameraShortcut } = settings;
    setTheme(settings.theme);
    updates.setUpdateChannel(settings.updateChannel);
    setLoginItem(settings.openAtLogin);
    setShortcuts({ muteShortcut, deafenShortcut, disconnectShortcut, cameraShortcut });
    // Needs no wrapper, since it compares the wanted bindings itself.
    holdKeys();
    updateDiscord();
  }

  releases.add(keys.releaseShortcuts);
  releases.add(
    shell.onChange((state) => {
      // Unread counts are redone only when the person moves to another path, not at each change of
      // state.
      if (state.path !== path) {
        path = state.path;
        unread.recount();
      }
      holdKeys();
      shell.refreshMenus();
      updateDiscord();
    }),
  );
  releases.add(context.stores.subscribe('settings', applySettings));
  // Applies the settings as they stand now, without waiting for a first change.
  applySettings(shell.settings);
  return releases.release;
}
