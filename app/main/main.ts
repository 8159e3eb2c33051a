/** What the app does at each step of the shell's life. */
import { join } from 'node:path';
import { connectCloud } from '#app/cloud.ts';
import type { Unread } from '#app/desktop/unread.ts';
import type { ShowOnDiscord } from '#app/discord-presence.ts';
import { routeOfInvite } from '#app/first-invite.ts';
import { followChanges } from '#app/main/follow-changes.ts';
import { openLink } from '#app/main/open-link.ts';
import { watchMainWindow } from '#app/main/window-life.ts';
import type { Platform } from '#app/platform/platform.ts';
import { defineMain } from '#app/runtime/index.ts';
import type { Account } from '#app/session/account.ts';
import type { TokenKeeper } from '#app/session/token.ts';
import type { Shell } from '#app/shell.ts';
import type { Updates } from '#app/updates.ts';
import { createReleases } from '#common/releases.ts';
import type { Rpc } from '#realtime/rpc.ts';

/**
 * Without startBackend nothing is passed on as the locked step, and without showOnDiscord the page
 * is told that the feature is absent.
 */
type Features = {
  shell: Shell;
  token: TokenKeeper;
  account: Account;
  rpc: Rpc;
  unread: Unread;
  updates: Updates;
  startBackend?(): void;
  showOnDiscord: ShowOnDiscord | undefined;
  askForFirstInvite(): Promise<string | undefined>;
};

export function createMain(platform: Platform, features: Features) {
  const { shell, token, account, rpc, unread, updates, askForFirstInvite } = features;
  const { app, desktop, pages, secrets, time } = platform;
  const running = createReleases();
  let quitting = false;

  // Once set, this is never taken back here. Closing to the tray looks at it: a window that was
  // merely hidden would otherwise hold up the quit, which goes on only when each window has
  // closed.
  const setQuitting = () => {
    quitting = true;
  };
  const follow = (url: string) => openLink(url, account, shell);

  // An absent or empty code opens nothing. The start calls this without waiting, so a slow answer
  // doesn't hold up the steps after it.
  async function openFirstInvite() {
    const code = await askForFirstInvite();
    if (code) shell.open(routeOfInvite(code));
  }

  return defineMain({
    beforeReady({ mode }) {
      // Gives a development run a folder of its own, with " Dev" at the end, unless the start
      // named one. It has to happen before anything is read from that folder.
      if (mode === 'development' && !app.ownUserData) {
        app.moveUserData(`${app.folder('userData')} Dev`);
      }
      app.onQuit(setQuitting);
    },

    locked: features.startBackend,

    // Otherwise the window comes in the system's theme, and changes before the person's eyes.
    beforeDesktop: ({ stores }) => desktop.setTheme(stores.get('settings').theme),

    ready(context) {
      // What starts, in this order …
      shell.attach(context);
      shell.update({ discord: !!features.showOnDiscord, updates: updates.offered });
      if (!app.packaged) desktop.setDockIcon(join(app.folder('resources'), 'icon-dev.png'));
      updates.checkForUpdates(setQuitting);
      openFirstInvite();
      running.add(secrets.onAsking((locked) => shell.update({ locked })));
      running.add(pages.onBarred((barred) => shell.update({ barred })));
      token.give();
      const cloud = connectCloud(rpc, token, time, {
        onUnread: unread.update,
        onNew: unread.notify,
      });
      const stopFollowing = followChanges(context, platform, features);

      // … and what stops, the last one first.
      running.add(cloud.close);
      // Added after the closing of the cloud and therefore released before it, so that reading a
      // message can't ask a closed connection to refresh.
      running.add(unread.onRead(cloud.refresh));
      running.add(stopFollowing);
    },

    // Goes back to text because openLink parses for itself; the links that a window wants arrive
    // as text too.
    link: ({ url }) => follow(url.href),
    activate: shell.show,

    windowCreated({ window, onDispose }) {
      onDispose(
        watchMainWindow(platform, shell, window, {
          // A function and not the value, since the flag changes long after the window was
          // created.
          isQuitting: () => quitting,
          recount: unread.recount,
          openLink: follow,
        }),
      );
    },

    dispose() {
      running.release();
      const { window } = shell;
      // Destroys a window that is only hidden, which nobody could close any more. A visible one is
      // left alone, and with no window both calls do nothing.
      if (!window?.visible()) window?.destroy();
    },
  });
}
