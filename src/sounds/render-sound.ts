import type { Tone } from '#src/sounds/score.ts';

const SAMPLE_RATE = 48_000;
const ATTACK_S = 0.006;
const SILENCE = 0.0001;

/** Plays the tones into a buffer, once: every later cue only plays that. */
export function renderSound(tones: readonly Tone[]): Promise<AudioBuffer> {
  const length = Math.max(...tones.map((tone) => tone.at + tone.length));
  const studio = new OfflineAudioContext(1, Math.ceil(length * SAMPLE_RATE), SAMPLE_RATE);
  for (const { at, length, pitch, to, level = 1 } of tones) {
    const loudness = new GainNode(studio, { gain: SILENCE });
    loudness.gain.setValueAtTime(SILENCE, at);
    loudness.gain.exponentialRampToValueAtTime(0.3 * level, at + ATTACK_S);
    loudness.gain.exponentialRampToValueAtTime(SILENCE, at + length);
    const voice = new OscillatorNode(studio, { type: 'sine', frequency: pitch });
    if (to) voice.frequency.exponentialRampToValueAtTime(to, at + length);
    voice.connect(loudness).connect(studio.destination);
    voice.start(at);
    voice.stop(at + length);
  }
  return studio.startRendering();
}
