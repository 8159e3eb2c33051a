/** What the app does at each step of the shell's life. */
import { join } from 'node:path';
import { connectCloud } from '#app/cloud.ts';
import type { Unread } from '#app/desktop/unread.ts';
import type { createDiscordPresence } from '#app/discord-presence.ts';
import { routeOfInvite } from '#app/first-invite.ts';
import { createPushKeys } from '#app/keys/call-keys.ts';
import { createApplySettings } from '#app/main/apply-settings.ts';
import { openLink } from '#app/main/open-link.ts';
import { watchMainWindow } from '#app/main/window-life.ts';
import type { Platform } from '#app/platform/platform.ts';
import { defineMain } from '#app/runtime/index.ts';
import type { Account } from '#app/session/account.ts';
import type { TokenKeeper } from '#app/session/token.ts';
import type { Shell } from '#app/shell.ts';
import type { Settings } from '#app/stores/settings.store.ts';
import type { Updates } from '#app/updates.ts';
import type { Rpc } from '#realtime/rpc.ts';
import { createReleases } from '#src/lib/releases.ts';

type Features = {
  shell: Shell;
  token: TokenKeeper;
  account: Account;
  rpc: Rpc;
  unread: Unread;
  updates: Updates;
  showOnDiscord: ReturnType<typeof createDiscordPresence>;
  askForFirstInvite(): Promise<string | undefined>;
};

export function createMain(platform: Platform, features: Features) {
  const { shell, token, account, rpc, unread, updates, showOnDiscord, askForFirstInvite } =
    features;
  const { app, desktop, keys, time } = platform;
  const running = createReleases();
  let quitting = false;

  const setQuitting = () => {
    quitting = true;
  };
  const follow = (url: string) => openLink(url, account, shell);

  async function openFirstInvite() {
    const code = await askForFirstInvite();
    if (code) shell.open(routeOfInvite(code));
  }

  function updateDiscord() {
    const { discordActivity, discordInvite } = shell.settings;
    showOnDiscord(discordActivity ? shell.state.activity : null, discordInvite);
  }

  return defineMain({
    beforeReady({ mode }) {
      if (mode === 'development' && !app.ownUserData) {
        app.moveUserData(`${app.folder('userData')} Dev`);
      }
      app.onQuit(setQuitting);
    },

    ready(context) {
      shell.attach(context);
      if (!app.packaged) desktop.setDockIcon(join(app.folder('resources'), 'icon-dev.png'));
      updates.checkForUpdates(setQuitting);
      openFirstInvite();
      token.give();
      const cloud = connectCloud(rpc, token, time, {
        onUnread: unread.update,
        onNew: unread.notify,
      });
      const holdKeys = createPushKeys(keys, context.keys, shell);
      const applySettings = createApplySettings(platform, shell, updates);

      let { path } = shell.state;
      const stopState = shell.onChange((state) => {
        if (state.path !== path) {
          path = state.path;
          unread.recount();
        }
        holdKeys();
        shell.refreshMenus();
        updateDiscord();
      });
      const followSettings = (settings: Settings) => {
        applySettings(settings);
        holdKeys();
        updateDiscord();
      };
      const stopSettings = context.stores.subscribe('settings', followSettings);
      followSettings(shell.settings);

      running.add(keys.releaseShortcuts);
      running.add(cloud.close);
      running.add(stopState);
      running.add(stopSettings);
    },

    link: ({ url }) => follow(url.href),
    activate: shell.show,

    windowCreated({ window, onDispose }) {
      onDispose(
        watchMainWindow(platform, shell, window, {
          isQuitting: () => quitting,
          recount: unread.recount,
          openLink: follow,
        }),
      );
    },

    dispose() {
      running.release();
      const { window } = shell;
      if (!window?.visible()) window?.destroy();
    },
  });
}
