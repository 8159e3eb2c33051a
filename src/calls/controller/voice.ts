/** The person's call, for the whole page. */

import { useSyncExternalStore } from 'react';
import { shownName } from '#backend/records/person.ts';
import { systemClock } from '#realtime/clock.ts';
import { createVoice } from '#src/calls/controller/create-voice.ts';
import type { VoiceView } from '#src/calls/controller/voice-view.ts';
import { screenAccess } from '#src/desktop.tsx';
import { live, rpc } from '#src/lib/backend/link.ts';
import { usePicked } from '#src/lib/use-picked.ts';
import { playCue } from '#src/sounds/play-cue.ts';
import { getPrefs, onPrefs, savePrefs } from '#src/voice-prefs.ts';
import { getPlace } from '#src/workspace/place.ts';

export const voice = createVoice({
  me() {
    const { me } = getPlace();
    if (!me) throw new Error('Only who is signed in has calls');
    return { id: me.id, name: shownName(me) };
  },
  live,
  rpc,
  loadMedia: async () => (await import('#src/calls/controller/call-media.ts')).media,
  prefs: { get: getPrefs, watch: onPrefs, save: savePrefs },
  cue: playCue,
  clock: systemClock,
  page: window,
  devices: navigator.mediaDevices,
  isOnline: () => navigator.onLine,
  screenAccess,
});

/**
 * What `pick` takes of the call; its caller is drawn again only when that changes.
 *
 * ```ts
 * const muted = useVoice(isMuted);
 * ```
 */
export const useVoice = <Part>(pick: (view: VoiceView) => Part): Part =>
  usePicked(voice.subscribe, voice.get, pick);

/** The joined call itself. */
export const useMeeting = () => useSyncExternalStore(voice.subscribe, voice.meeting);
