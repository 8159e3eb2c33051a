/** The page's way to the desktop around it, and what the desktop tells the page to do. */
import { useEffect } from 'react';
import { useLocation } from 'wouter';
import type { DesktopCommand } from '#app/desktop-command.ts';
import type { ShellActivity, ShellVoice } from '#app/stores/shell.store.ts';
import type { Release } from '#common/releases.ts';
import { reauth } from '#src/lib/backend/link.ts';
import { openSettings } from '#src/settings-state.ts';
import { type PrefsSource, setPrefsSource } from '#src/voice-prefs.ts';
import { openPath } from '#src/workspace/open-place.ts';

export type DesktopBridge = {
  prefs: PrefsSource;
  /** Whether keys can be held from other programs; nothing when the shell can't tell. */
  keysStatus(): Promise<{ available: boolean; permitted: boolean } | undefined>;
  askKeyPermission(): void;
  account: {
    me(): Promise<{ name: string | null; email: string | null } | null | undefined>;
    /** False when the backend couldn't be reached. */
    signOutEverywhere(): Promise<boolean>;
  };
  /** What this machine can do of what the settings offer. */
  offers(): { openAtLogin: boolean; discord: boolean; updates: boolean };
  setVoice(voice: ShellVoice | null): void;
  /** The system's word, or "unknown". */
  screenAccess(): Promise<string>;
  idleMs(): Promise<number>;
  setPath(path: string): void;
  setActivity(activity: ShellActivity | null): void;
  /** The person has read something, here or elsewhere. */
  tellRead(): void;
  onCommand(listener: (command: DesktopCommand) => void): Release;
};

let bridge: DesktopBridge | undefined;

/** Called once, before the client is drawn. */
export function setBridge(next: DesktopBridge) {
  bridge = next;
  setPrefsSource(next.prefs);
}

/** Nothing outside the desktop app. */
export const desktop = () => bridge;

export const screenAccess = async () => (await bridge?.screenAccess()) ?? 'unknown';

/** Plays keys that were chosen in a menu, for whoever would have heard them typed. */
function pressKey({ key, mod, alt, shift }: Extract<DesktopCommand, { type: 'key' }>) {
  const mac = document.documentElement.classList.contains('mac');
  const target = document.activeElement ?? document.body;
  target.dispatchEvent(
    new KeyboardEvent('keydown', {
      key,
      metaKey: mac && mod,
      ctrlKey: !mac && mod,
      altKey: alt,
      shiftKey: shift,
      bubbles: true,
      cancelable: true,
    }),
  );
}

function obey(command: DesktopCommand) {
  switch (command.type) {
    case 'navigate':
      return openPath(command.path);
    case 'signed-in':
    case 'signed-out':
      return void reauth();
    case 'settings':
      return openSettings(command.page);
    case 'key':
      return pressKey(command);
  }
}

/** Mounted once, whoever is signed in. */
export function DesktopCommands() {
  const [location] = useLocation();
  useEffect(() => bridge?.setPath(location), [location]);
  useEffect(() => bridge?.onCommand(obey), []);
  return null;
}
