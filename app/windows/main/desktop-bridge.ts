/*
 * Builds the object through which the client reaches the desktop. Questions unwrap the shell's
 * answer and turn a failure into a value the client can handle, save for the idle time, which
 * throws. Notices are handed to `tell` and give the client no answer.
 */
import { rpc, storeSource, tell } from '#app/runtime/client.ts';
import type { Commands } from '#app/windows/main/commands.ts';
import type { SettingsSource } from '#app/windows/main/settings-source.ts';
import type { DesktopBridge } from '#src/desktop.tsx';

const isLinux = navigator.userAgent.includes('Linux');

/** What the client can ask of the desktop, as calls to the shell. */
export function createDesktopBridge(prefs: SettingsSource, commands: Commands): DesktopBridge {
  const { account, app, shell } = rpc;
  return {
    prefs,
    onCommand: commands.listen,

    async keysStatus() {
      const answer = await app.keysStatus();
      return answer.ok ? answer.value : undefined;
    },
    account: {
      async me() {
        const answer = await account.me();
        return answer.ok ? answer.value : undefined;
      },
      signOutEverywhere: async () => (await account.signOutEverywhere()).ok,
    },
    async screenAccess() {
      // A rejected call and a refused answer both become 'unknown', so this never fails.
      const answer = await app.screenAccess().catch(() => undefined);
      return answer?.ok ? answer.value : 'unknown';
    },
    async idleMs() {
      const answer = await app.idleMs();
      // No number could stand for a failure: zero would mean that somebody is active right now.
      if (!answer.ok) throw new Error('idleMs failed');
      return answer.value;
    },

    // Read anew at each call, because the shell's store may still be empty when the bridge is
    // made. Until it is there, both store values count as false.
    offers: () => ({
      openAtLogin: isLinux,
      discord: storeSource('shell').value?.discord ?? false,
      updates: storeSource('shell').value?.updates ?? false,
    }),

    askKeyPermission: () => tell(app.askKeyPermission()),
    setVoice: (voice) => tell(shell.setVoice(voice)),
    setPath: (path) => tell(shell.setPath(path)),
    setActivity: (activity) => tell(shell.setActivity(activity)),
    tellRead: () => tell(shell.read()),
  };
}
