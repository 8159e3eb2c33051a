import { z } from 'zod';
import type { Unread } from '#app/desktop/unread.ts';
import { defineRouter, procedure } from '#app/runtime/index.ts';
import type { Shell } from '#app/shell.ts';
import { shellActivity, shellVoice } from '#app/stores/shell.store.ts';
import type { Telemetry } from '#app/telemetry.ts';
import type { Updates } from '#app/updates.ts';

const trusted = procedure.trust('window:main');

export function createShellRouter(
  shell: Shell,
  unread: Unread,
  updates: Updates,
  telemetry: Telemetry,
  backend: {
    address(): Promise<string>;
    watchStream(connectionId: string): Promise<void>;
  },
) {
  return defineRouter({
    /** Where the page finds the backend, once it answers there. */
    backend: trusted.handler(backend.address),
    /** Answers once it is in doubt whether the backend still knows the page's live stream. */
    watchStream: trusted.input(z.string()).handler(({ input }) => backend.watchStream(input)),
    crashReports: trusted.handler(() => telemetry.crashReports()),

    voice: trusted
      .input(
        z.enum(['toggle-mute', 'toggle-deafen', 'toggle-camera', 'disconnect', 'voice-settings']),
      )
      .handler(({ input: type }) => shell.send({ type })),

    setVoice: trusted
      .input(shellVoice.nullable())
      .handler(({ input: voice }) => shell.update({ voice })),
    setActivity: trusted
      .input(shellActivity.nullable())
      .handler(({ input: activity }) => shell.update({ activity })),
    setPath: trusted.input(z.string()).handler(({ input: path }) => shell.update({ path })),

    read: trusted.handler(() => unread.tellRead()),

    /** The page opened the link that the shell kept for it. */
    opened: trusted
      .input(z.string())
      .handler(({ input }) =>
        shell.update({ link: shell.state.link === input ? null : shell.state.link }),
      ),

    installUpdate: trusted.handler(() => updates.installUpdate()),
  });
}
