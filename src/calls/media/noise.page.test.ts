/*
 * Renders made-up speech and fan noise offline and compares how loud they come out with and
 * without the noise step. What `speak` and `blow` build goes into a merger that stands for the
 * microphone, then through the step or a plain mono gain to the output. `hear` returns the level
 * of what follows the settling time, so the tests compare plain differences in dB. The refused
 * sample rate is tried on a live context instead.
 */
import { expect, test } from 'vitest';
import { levelOf } from '#src/calls/media/gate-rules.ts';
import { noiseMiddleware } from '#src/calls/media/noise.ts';

const RATE = 48_000;
/**
 * The first three seconds are skipped, so five are measured: 240,000 samples.
 */
const SECONDS = 8;
/** The suppression takes a moment to get to know the room. */
const HEARD_FROM = 3 * RATE;

/** A voice as a throat and a mouth make it: pulses through the resonances of vowels, in syllables. */
function speak(studio: OfflineAudioContext) {
  const throat = new OscillatorNode(studio, { type: 'sawtooth', frequency: 125 });
  const melody = new OscillatorNode(studio, { frequency: 0.7 });
  // Swings the pitch by 18 Hz either way, between 107 and 143 Hz.
  melody.connect(new GainNode(studio, { gain: 18 })).connect(throat.frequency);
  const syllables = new GainNode(studio, { gain: 0 });
  const vowels = [
    [730, 1090, 2440],
    [270, 2290, 3010],
    [570, 840, 2410],
    [530, 1840, 2480],
  ];
  const mouth = [0, 1, 2].map(() => new BiquadFilterNode(studio, { type: 'bandpass', Q: 9 }));
  for (const filter of mouth) throat.connect(filter).connect(syllables);
  // Four syllables a second: index 5 starts at 1.25 s with the second vowel.
  for (let index = 0; index < SECONDS * 4; index++) {
    const at = index / 4;
    const vowel = vowels[index % vowels.length] ?? [];
    for (const [place, filter] of mouth.entries()) {
      filter.frequency.setTargetAtTime(vowel[place] ?? 0, at, 0.02);
    }
    syllables.gain.setTargetAtTime(1.2, at, 0.02);
    // Closes 0.17 s into the syllable, which leaves 0.08 s of near silence before the next one.
    syllables.gain.setTargetAtTime(0.02, at + 0.17, 0.02);
  }
  throat.start();
  melody.start();
  return syllables;
}

function blow(studio: OfflineAudioContext, gain: number) {
  const buffer = studio.createBuffer(1, SECONDS * RATE, RATE);
  const samples = buffer.getChannelData(0);
  for (let index = 0; index < samples.length; index++) samples[index] = Math.random() * 2 - 1;
  const air = new AudioBufferSourceNode(studio, { buffer });
  const casing = new BiquadFilterNode(studio, { type: 'lowpass', frequency: 900, Q: 0.3 });
  air.start();
  return air.connect(casing).connect(new GainNode(studio, { gain }));
}

type Sound = (studio: OfflineAudioContext) => AudioNode;

/** How loud it is once it is known, in dB. */
async function hear(sounds: Sound[], { channels = 1, suppressed = true } = {}) {
  const studio = new OfflineAudioContext(1, SECONDS * RATE, RATE);
  const microphone = new ChannelMergerNode(studio, { numberOfInputs: channels });
  for (const sound of sounds) {
    const made = sound(studio);
    // Both halves of a stereo microphone carry the same sound, so mixing them to mono must not
    // change the level.
    for (let channel = 0; channel < channels; channel++) made.connect(microphone, 0, channel);
  }
  const step = suppressed
    ? await noiseMiddleware(studio as BaseAudioContext as AudioContext)
    : new GainNode(studio, { channelCount: 1, channelCountMode: 'explicit' });
  microphone.connect(step).connect(studio.destination);
  // The model is made ready beside the sound, which would be over long before.
  for (const at of [0.5, 1, 1.5]) {
    // Not awaited here: the promise settles only once rendering has reached that moment, and
    // rendering starts further down. All three pauses lie before the measured part.
    void studio.suspend(at).then(async () => {
      await new Promise((resolve) => setTimeout(resolve, 300));
      await studio.resume();
    });
  }
  const rendered = await studio.startRendering();
  return levelOf(rendered.getChannelData(0).subarray(HEARD_FROM));
}

test('speech beside a fan arrives as loud as before, and the fan 30 dB lower', async () => {
  const fan: Sound = (studio) => blow(studio, 0.15);
  const [noise, silenced, speech, beside, inStereo] = await Promise.all([
    hear([fan], { suppressed: false }),
    hear([fan]),
    hear([speak], { suppressed: false }),
    hear([speak, fan]),
    hear([speak, fan], { channels: 2 }),
  ]);
  // A difference of two levels in dB: from -25 down to -56 would be 31, and pass.
  expect(noise - silenced).toBeGreaterThan(30);
  expect(Math.abs(beside - speech)).toBeLessThan(1);
  // A stereo microphone comes out no quieter.
  expect(Math.abs(inStereo - speech)).toBeLessThan(1);
});

test('other rates than 48 kHz are refused', async () => {
  // The step compares the rate before it loads anything, so this fails without the model.
  const studio = new AudioContext({ sampleRate: 44_100 });
  await expect(noiseMiddleware(studio)).rejects.toThrow('RNNoise needs 48 kHz, not 44100 Hz');
  await studio.close();
});
