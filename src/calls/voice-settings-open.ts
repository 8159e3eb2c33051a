/** Whether the dialog "Voice settings" is open. A voice error, the voice card and the desktop open it. */
import { useSyncExternalStore } from 'react';
import { createWatchers } from '#common/watchers.ts';

const watchers = createWatchers();
let open = false;

function set(next: boolean) {
  open = next;
  watchers.notify();
}

export const openVoiceSettings = () => set(true);
export const closeVoiceSettings = () => set(false);
export const useVoiceSettingsOpen = () => useSyncExternalStore(watchers.add, () => open);
