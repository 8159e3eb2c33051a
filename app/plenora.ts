/** The whole shell: its features, each made of those above it, and what the runtime starts. */
import { createTray } from '#app/desktop/tray.ts';
import { createUnread } from '#app/desktop/unread.ts';
import { createDiscordPresence, type DiscordLogin } from '#app/discord-presence.ts';
import { askForFirstInvite } from '#app/first-invite.ts';
import type { LocalBackend } from '#app/local-backend.ts';
import { createMain } from '#app/main/main.ts';
import { createMenu } from '#app/main/menu.ts';
import { pagePolicy } from '#app/page-policy.ts';
import type { Platform } from '#app/platform/platform.ts';
import { createAccountRouter } from '#app/rpc/account.ts';
import { createShellRouter } from '#app/rpc/shell.ts';
import type { AppDefinition } from '#app/runtime/index.ts';
import { createAccount } from '#app/session/account.ts';
import { createTokenKeeper } from '#app/session/token.ts';
import { createShell } from '#app/shell.ts';
import { type CrashReports, createTelemetry } from '#app/telemetry.ts';
import { createUpdates } from '#app/updates.ts';
import { createStreamWatch } from '#app/watch-stream.ts';
import mainWindow from '#app/windows/main/window.ts';
import { inTime } from '#realtime/in-time.ts';
import { createRpc, type Fetch } from '#realtime/rpc.ts';
import { withBody } from '#realtime/with-body.ts';

/** After the machine has slept, a request may go out on a connection that nobody holds any more. */
const ANSWER_MS = 30_000;

/** What lies outside the shell and its desktop. Tests bring their own. */
export type Outside = {
  /** The backend base URL, without a slash at its end. */
  backend: string;
  /** The backend of this machine, where that is the one. */
  local?: LocalBackend;
  fetch: Fetch;
  /** Nothing where Discord knows no such program. */
  logInToDiscord: DiscordLogin | undefined;
  startCrashReporter(options: CrashReports): void;
  /** The folder of the built pages. */
  pages: string;
};

export function createPlenora(platform: Platform, outside: Outside) {
  const { backend, local, logInToDiscord, startCrashReporter, pages } = outside;
  const { desktop, time } = platform;

  const fetch = (address: string, options?: RequestInit) =>
    inTime(time, ANSWER_MS, async (signal) => {
      await local?.ready;
      const response = await outside.fetch(address, { ...options, signal });
      // Read here, so that an answer which breaks off counts as none.
      return withBody(response, await response.text());
    });

  const shell = createShell();
  const token = createTokenKeeper(platform, backend, local ? undefined : backend);
  const account = createAccount(platform, backend, token, fetch);
  const rpc = createRpc({ baseUrl: backend, token: token.read, fetch });
  const unread = createUnread(platform, shell);
  const updates = createUpdates(platform, shell, backend);
  const telemetry = createTelemetry(platform, backend, fetch, startCrashReporter);

  async function signOutEverywhere() {
    try {
      await account.signOut();
    } catch {
      desktop.warn(
        "Couldn't sign out",
        "Plenora can't be reached. Check your connection and try again.",
      );
      return;
    }
    shell.send({ type: 'signed-out' });
  }

  const routers = {
    account: createAccountRouter(account, token, shell),
    shell: createShellRouter(shell, unread, updates, telemetry, {
      async address() {
        await local?.ready;
        return backend;
      },
      watchStream: createStreamWatch(time, backend, token, fetch),
    }),
  };

  const definition = {
    main: createMain(platform, {
      shell,
      token,
      account,
      rpc,
      unread,
      updates,
      startBackend: local?.start,
      showOnDiscord: logInToDiscord && createDiscordPresence(time, rpc, backend, logInToDiscord),
      askForFirstInvite: () => askForFirstInvite(platform, backend, fetch),
    }),
    windows: { main: mainWindow },
    routers,
    menu: createMenu(shell, signOutEverywhere),
    tray: createTray(platform, shell, unread),
    scheme: 'plenora',
    permissions: [
      'media',
      'display-capture',
      'notifications',
      'fullscreen',
      'clipboard-sanitized-write',
    ],
    csp: pagePolicy(backend),
    pages,
  } satisfies AppDefinition;

  return { definition, startTelemetry: telemetry.startTelemetry };
}

/** What the pages may call, known to their client. */
export type Routers = ReturnType<typeof createPlenora>['definition']['routers'];
