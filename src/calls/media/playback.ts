/** Lets the person hear the others in a call, each as loud as they like. */
import { FLOOR_DB, levelOf } from '#src/calls/media/gate-rules.ts';
import type {
  CallPlayback,
  PlaybackLevels,
  SfuClient,
  SfuParticipant,
} from '#src/calls/media/types.ts';
import { leadTo, openSpeaker } from '#src/sounds/speaker.ts';
import { getPrefs } from '#src/voice-prefs.ts';

/** How fast the loudness follows: at once it would click. */
const GLIDE_S = 0.01;
/**
 * Both the analyser's window and the length of the buffer it is read into. At 48 kHz that is about
 * 11 ms.
 */
const LEVEL_SAMPLES = 512;

/** One track that is being heard. */
type Voice = {
  userId: string;
  track: MediaStreamTrack;
  gain: GainNode;
  analyser: AnalyserNode;
  stop(): void;
};

export function createPlayback(client: SfuClient): CallPlayback {
  const { self, participants } = client;
  const { joined } = participants;
  const context = openSpeaker();
  // Deafening turns only this one down, so each voice keeps its own loudness for afterwards.
  const master = new GainNode(context);
  master.connect(context.destination);
  /** By session for microphones, and with ":stream" behind it for the sound of shared screens. */
  const voices = new Map<string, Voice>();
  // Shared by all voices: each reading is measured before the next one overwrites it.
  const samples = new Float32Array(LEVEL_SAMPLES);
  let levels: PlaybackLevels = { deafened: false, volumes: {}, mutes: [], watching: undefined };

  // A mute wins over a volume: with a volume of 0.4 and a mute the result is 0. Whoever has
  // neither is heard at 1.
  const volumeOf = (userId: string) =>
    levels.mutes.includes(userId) ? 0 : (levels.volumes[userId] ?? 1);

  const glide = (gain: GainNode, to: number) =>
    gain.gain.setTargetAtTime(to, context.currentTime, GLIDE_S);

  function play(userId: string, track: MediaStreamTrack): Voice {
    const stream = new MediaStream([track]);
    // Chromium brings nothing of a call to the page's audio before an element plays it.
    const element = new Audio();
    // The sound goes out through the context, and would otherwise be heard a second time from the
    // element.
    element.muted = true;
    element.srcObject = stream;
    element.play().catch(() => {});
    const source = context.createMediaStreamSource(stream);
    const gain = new GainNode(context, { gain: volumeOf(userId) });
    const analyser = new AnalyserNode(context, { fftSize: LEVEL_SAMPLES });
    source.connect(gain).connect(master);
    // Taken before the gain, so the level shows that somebody speaks even when they are turned
    // down or muted here.
    source.connect(analyser);
    return {
      userId,
      track,
      gain,
      analyser,
      stop() {
        for (const node of [source, gain, analyser]) node.disconnect();
        element.srcObject = null;
      },
    };
  }

  // Makes what is heard under a key match the track: the same one plays on untouched, another
  // replaces it, and none ends it. With nothing held and no track given, it does nothing.
  function hear(key: string, userId: string, track: MediaStreamTrack | undefined) {
    const held = voices.get(key);
    if (held?.track === track) return;
    held?.stop();
    voices.delete(key);
    if (track) voices.set(key, play(userId, track));
  }

  function attach(participant: SfuParticipant) {
    const { id, userId, audioEnabled, audioTrack, screenShareEnabled } = participant;
    hear(id, userId, audioEnabled ? audioTrack : undefined);
    // The sound of a shared screen is played only for the one who is being watched.
    const isWatched = screenShareEnabled && userId === levels.watching;
    hear(`${id}:stream`, userId, isWatched ? participant.screenShareTracks.audio : undefined);
  }

  function drop({ id, userId }: SfuParticipant) {
    hear(id, userId, undefined);
    hear(`${id}:stream`, userId, undefined);
  }

  let isLost = false;
  // Once true it stays so, until the playback is made anew.
  const lose = () => {
    // In place of one that was chosen, the system's own takes over.
    isLost ||= !context.sinkId;
  };

  const follow = ({ device }: { device: MediaDeviceInfo }) => {
    if (device.kind === 'audiooutput') void leadTo(context, device.deviceId);
  };

  const events = ['audioUpdate', 'screenShareUpdate', 'participantJoined'] as const;
  for (const event of events) joined.on(event, attach);
  joined.on('participantLeft', drop);
  self.on('deviceUpdate', follow);
  context.addEventListener('error', lose);
  // Those who were there before the listeners. Attaching somebody twice does no harm, since `hear`
  // passes over a track it already plays.
  for (const participant of joined.toArray()) attach(participant);
  void leadTo(context, getPrefs().outputDevice || (self.speaker?.deviceId ?? ''));
  context.resume().catch(() => {});

  return {
    set(next) {
      // Compared before the levels are replaced, while `attach` must run after, as it reads who is
      // watched from them.
      const isOther = next.watching !== levels.watching;
      levels = next;
      if (isOther) for (const participant of joined.toArray()) attach(participant);
      glide(master, levels.deafened ? 0 : 1);
      for (const { userId, gain } of voices.values()) glide(gain, volumeOf(userId));
    },

    level(userId) {
      let loudest = FLOOR_DB;
      for (const [key, voice] of voices) {
        // Somebody may be here with several sessions, of which the loudest counts. The sound of
        // their screen isn't their voice.
        if (voice.userId !== userId || key.endsWith(':stream')) continue;
        voice.analyser.getFloatTimeDomainData(samples);
        loudest = Math.max(loudest, levelOf(samples));
      }
      return loudest;
    },

    isLost: () => isLost,

    close() {
      // The listeners go first, so that no late event opens a voice in a context that is closing.
      for (const event of events) joined.off(event, attach);
      joined.off('participantLeft', drop);
      self.off('deviceUpdate', follow);
      context.removeEventListener('error', lose);
      for (const { stop } of voices.values()) stop();
      voices.clear();
      context.close().catch(() => {});
    },
  };
}

/** How strong a speaking ring shows: nothing at -55 dB, all of it from -20 dB on. */
export const loudness = (level: number) => Math.min(1, Math.max(0, (level + 55) / 35));
