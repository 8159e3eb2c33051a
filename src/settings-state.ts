/** Where the settings dialog is open. Any screen may open it, at a page and at one of its rows. */
import { useSyncExternalStore } from 'react';
import { createWatchers } from '#common/watchers.ts';

export type SettingsLocation = {
  page: string;
  anchor?: string;
  /** The one thing of the page that is open, such as a member. */
  detail?: string;
};

/** Older names that links and menus still use. */
const PAGE_NAMES = new Map([
  ['account', 'profile'],
  ['keybinds', 'shortcuts'],
  ['window', 'desktop'],
]);

const watchers = createWatchers();
let location: SettingsLocation | undefined;

function set(next: SettingsLocation | undefined) {
  location = next;
  watchers.notify();
}

export function openSettings(page = 'profile', anchor?: string, detail?: string) {
  set({ page: PAGE_NAMES.get(page) ?? page, anchor, detail });
}

export const closeSettings = () => set(undefined);

export const useSettingsAt = () => useSyncExternalStore(watchers.add, () => location);

/** For what was left for the settings: it goes on when the person is done there. */
export function onceSettingsClose(run: () => void) {
  const release = watchers.add(() => {
    if (location) return;
    release();
    run();
  });
}
