/** People with a call controller each, all in one page, who hear each other through a real relay. */
import { onTestFinished } from 'vitest';
import type { Settings } from '#app/stores/settings.store.ts';
import { createWatchers } from '#common/watchers.ts';
import { systemClock } from '#realtime/clock.ts';
import { createVoice } from '#src/calls/controller/create-voice.ts';
import { createGate } from '#src/calls/media/gate.ts';
import { noiseMiddleware } from '#src/calls/media/noise.ts';
import { createPlayback } from '#src/calls/media/playback.ts';
import { clientsFor, linkFor, type Person } from '#src/calls/testing/caller.ts';
import { openEars } from '#src/calls/testing/hearing.ts';
import { defaultPrefs } from '#src/voice-prefs.ts';

const ears = openEars();

/** Steady tones are for the suppression what a fan is. */
const PLAIN: Partial<Settings> = { enhancedNoise: false, autoSensitivity: false };

export function openSinger(person: Person, pitch: number) {
  const link = linkFor(person);
  onTestFinished(link.close);
  const changes = createWatchers();
  let prefs: Settings = { ...defaultPrefs, ...PLAIN };
  let hear = (_pitch?: number) => -160;

  const voice = createVoice({
    me: () => person,
    live: link.live,
    rpc: link.rpc,
    loadMedia: async () => ({
      createClient: clientsFor(link, pitch),
      createPlayback(client) {
        const playback = createPlayback(client);
        hear = ears.newest();
        return playback;
      },
      noise: noiseMiddleware,
      gate: createGate(),
    }),
    prefs: {
      get: () => prefs,
      watch: changes.add,
      save(patch) {
        prefs = { ...prefs, ...patch };
        changes.notify();
      },
    },
    cue: () => {},
    clock: systemClock,
    page: new EventTarget(),
    devices: navigator.mediaDevices,
    isOnline: () => true,
    screenAccess: async () => 'granted',
  });
  onTestFinished(voice.start());

  return {
    ...person,
    rpc: link.rpc,
    live: link.live,
    voice,
    /** How loud a pitch is in their speakers, in dB; without one, all of it. */
    hear: (wanted?: number) => hear(wanted),
  };
}
