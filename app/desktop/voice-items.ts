/*
 * Makes the four call entries that the tray and a menu can share: labels, shortcuts and
 * availability are read from the stores whenever asked for, and a choice is sent to the page as a
 * command.
 */
import type { AppContext, ShellMenuItem } from '#app/runtime/index.ts';
import type { Shell } from '#app/shell.ts';
import type { ShellVoice } from '#app/stores/shell.store.ts';

const voiceOf = (context: AppContext) => context.stores.get('shell').voice;
export const inCall = (context: AppContext) => voiceOf(context) !== null;

/** What a person does to their call from outside the page, for the tray and the Voice menu. */
export function voiceItems(shell: Shell): Exclude<ShellMenuItem, { separator: true }>[] {
  // `type` is the command sent to the page, and `setting` the key under which its shortcut is
  // stored.
  const item = (
    type: 'toggle-mute' | 'toggle-deafen' | 'toggle-camera' | 'disconnect',
    setting: 'muteShortcut' | 'deafenShortcut' | 'cameraShortcut' | 'disconnectShortcut',
    label: (voice: ShellVoice | null) => string,
  ) => ({
    label: (context: AppContext) => label(voiceOf(context)),
    // An empty shortcut becomes undefined, so the entry has no accelerator.
    accelerator: (context: AppContext) => context.stores.get('settings')[setting] || undefined,
    enabled: inCall,
    run: () => shell.send({ type }),
  });

  // Labels name what a click will do: a muted person reads "Unmute".
  return [
    item('toggle-mute', 'muteShortcut', (voice) => (voice?.muted ? 'Unmute' : 'Mute')),
    item('toggle-deafen', 'deafenShortcut', (voice) => (voice?.deafened ? 'Undeafen' : 'Deafen')),
    item('toggle-camera', 'cameraShortcut', () => 'Camera'),
    item('disconnect', 'disconnectShortcut', () => 'Disconnect'),
  ];
}
