/*
 * Stands in for the running program: its folders, its lock, its start options and its end. What
 * the shell sets is kept in plain fields, and the last few methods raise the events that a person
 * or the system would. Quitting works on the same list of windows that the window part keeps, so
 * it sees at once which of them closed.
 */
import { join } from 'node:path';
import type { MemoryWindow } from '#app/platform/memory/windows.ts';
import type { PlatformApp, System } from '#app/platform/platform.ts';
import { createSignal, isHeld } from '#common/signal.ts';

export type MemoryAppOptions = {
  /** A folder of the test's own; the shell really writes there. */
  userData: string;
  system?: System;
  packaged?: boolean;
  commandLine?: string[];
  ownUserData?: boolean;
};

export function createApp(options: MemoryAppOptions, windows: readonly MemoryWindow[]) {
  const quit = createSignal<{ hold(): void }>();
  const activate = createSignal();
  const openUrl = createSignal<string>();
  let userData = options.userData;
  let secondStart: ((commandLine: readonly string[]) => void) | undefined;

  const app = {
    name: 'Plenora',
    version: '1.0.0',
    packaged: options.packaged ?? true,
    system: options.system ?? 'linux',
    commandLine: options.commandLine ?? [],
    ownUserData: options.ownUserData ?? false,
    /** False: another instance holds the lock. */
    first: true,
    /** Set once the program has ended. */
    exitCode: undefined as number | undefined,
    scheme: '',
    loginItem: false,

    // Only `userData` follows a move; the other folders stay under the folder given at the start.
    folder: (name: 'userData' | 'resources' | 'downloads') =>
      name === 'userData' ? userData : join(options.userData, name),
    moveUserData(folder: string) {
      userData = folder;
    },
    async takeLock(listener: (commandLine: readonly string[]) => void): Promise<boolean> {
      // Without the lock the listener is dropped, so `startAgain` then reaches nobody.
      if (app.first) secondStart = listener;
      return app.first;
    },
    ready: async () => {},
    quit() {
      if (app.exitCode !== undefined || isHeld(quit.emit)) return;
      // Closing takes a window out of the shared list, so the loop runs over a copy. A window that
      // holds its closing stays in the list, and the program then goes on without an exit code.
      for (const window of [...windows]) window.close();
      if (!windows.length) app.exitCode = 0;
    },
    exit(code: number) {
      // The first code stands: after a quit with 0, `exit(1)` changes nothing.
      app.exitCode ??= code;
    },
    onQuit: quit.listen,
    onActivate: activate.listen,
    onOpenUrl: openUrl.listen,
    registerScheme(scheme: string) {
      app.scheme = scheme;
    },
    setLoginItem(open: boolean) {
      app.loginItem = open;
    },

    // What the person and the system do.

    startAgain: (...commandLine: string[]) => secondStart?.(commandLine),
    clickDockIcon: () => activate.emit(),
    openUrl: (url: string) => openUrl.emit(url),
  } satisfies PlatformApp & Record<string, unknown>;
  return app;
}
