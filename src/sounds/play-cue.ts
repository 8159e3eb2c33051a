/** Short sounds that tell what happened without looking. */
import { renderSound } from '#src/sounds/render-sound.ts';
import { SOUNDS, type SoundName } from '#src/sounds/score.ts';
import { leadTo, openSpeaker, type Speaker } from '#src/sounds/speaker.ts';
import { getPrefs } from '#src/voice-prefs.ts';

type Cue = {
  sound: SoundName;
  /** 1 is as it was written; faster is higher. */
  rate: number;
  level: number;
};

const cue = (sound: SoundName, rate = 1, level = 1): Cue => ({ sound, rate, level });

const CUES = {
  join: cue('transition_up'),
  leave: cue('transition_down'),
  'peer-join': cue('transition_up', 1.25, 0.7),
  'peer-leave': cue('transition_down', 1.25, 0.7),
  mute: cue('toggle_off'),
  unmute: cue('toggle_on'),
  deafen: cue('toggle_off', 0.8),
  undeafen: cue('toggle_on', 0.8),
  'ptt-on': cue('select', 1.1, 0.4),
  'ptt-off': cue('select', 0.9, 0.4),
  'stream-start': cue('celebration', 1, 0.6),
  'stream-stop': cue('transition_down', 0.9, 0.8),
  ring: cue('ringtone_loop', 1, 0.8),
  message: cue('button', 1, 0.6),
  mention: cue('notification'),
} satisfies Record<string, Cue>;

export type CueName = keyof typeof CUES;

type Loudness = { soundVolume: number; messageSounds: boolean; soundEffects: boolean };

/** How loud the cue is for this person; 0 for not at all. */
export function gainOf(name: CueName, { soundVolume, messageSounds, soundEffects }: Loudness) {
  const on = name === 'message' || name === 'mention' ? messageSounds : soundEffects;
  return on ? CUES[name].level * (soundVolume / 100) ** 2 : 0;
}

let speaker: Speaker | undefined;
let playing = 0;
const made = new Map<SoundName, Promise<AudioBuffer>>();

/** Never fails: a cue that can't be heard is none. `soundVolume` stands in for the saved one. */
export function playCue(name: CueName, soundVolume = getPrefs().soundVolume) {
  const gain = gainOf(name, { ...getPrefs(), soundVolume });
  if (gain > 0) play(name, gain).catch(() => {});
}

async function play(name: CueName, gain: number) {
  speaker ??= openSpeaker();
  const output = speaker;
  playing += 1;
  void output.resume();
  try {
    await playTo(output, name, gain);
  } finally {
    playing -= 1;
    // It works on in silence, and that costs the battery all day.
    if (!playing) void output.suspend();
  }
}

/** Resolves when the cue has sounded to its end. */
async function playTo(output: Speaker, name: CueName, gain: number) {
  const { sound, rate } = CUES[name];
  await leadTo(output, getPrefs().outputDevice);
  const rendered = made.get(sound) ?? renderSound(SOUNDS[sound]);
  made.set(sound, rendered);
  const source = new AudioBufferSourceNode(output, { buffer: await rendered, playbackRate: rate });
  source.connect(new GainNode(output, { gain })).connect(output.destination);
  const ended = new Promise((resolve) => source.addEventListener('ended', resolve, { once: true }));
  source.start();
  await ended;
}
