import { expect, test, vi } from 'vitest';
import { gainOf, playCue } from '#src/sounds/play-cue.ts';
import { renderSound } from '#src/sounds/render-sound.ts';
import { SOUNDS } from '#src/sounds/score.ts';
import { leadTo, openSpeaker } from '#src/sounds/speaker.ts';
import { pressKeys } from '#weftkit/testing/gestures.ts';

const prefs = { soundVolume: 60, messageSounds: true, soundEffects: true };

test.each([
  ['join', {}, 0.36],
  ['message', {}, 0.216],
  ['mention', { soundEffects: false }, 0.36],
  ['join', { soundEffects: false }, 0],
  ['mention', { messageSounds: false, soundVolume: 100 }, 0],
  ['join', { soundVolume: 0 }, 0],
] as const)('"%s" with %j is as loud as %d', (name, changed, gain) => {
  expect(gainOf(name, { ...prefs, ...changed })).toBeCloseTo(gain);
});

test.each(Object.entries(SOUNDS))('"%s" can be heard, and never cracks', async (_, tones) => {
  const samples = (await renderSound(tones)).getChannelData(0);
  const loudest = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
  expect(loudest).toBeGreaterThan(0.1);
  expect(loudest).toBeLessThan(1);
  // An end that isn't silent clicks.
  expect(Math.abs(samples.at(-1) ?? 1)).toBeLessThan(0.01);
});

test('the speaker rests once all cues have sounded', async () => {
  const states: string[] = [];
  class Speaker extends AudioContext {
    constructor() {
      super();
      this.addEventListener('statechange', () => states.push(this.state));
    }
  }
  vi.stubGlobal('AudioContext', Speaker);
  // Chromium keeps a page silent that nobody has touched.
  await pressKeys('a');
  playCue('message', 60);
  playCue('mention', 60);
  await expect.poll(() => states).toEqual(['running', 'suspended']);
});

test('sound goes on at another device when its own is unplugged', async () => {
  await pressKeys('a');
  const microphone = await navigator.mediaDevices.getUserMedia({ audio: true });
  const devices = await navigator.mediaDevices.enumerateDevices();
  const headset = devices.findLast(({ kind }) => kind === 'audiooutput')?.deviceId ?? '';
  const speaker = openSpeaker();
  await speaker.resume();
  await leadTo(speaker, headset);
  const now = () => [speaker.state, speaker.sinkId];
  await expect.poll(now).toEqual(['running', headset]);

  // As Chromium does it.
  speaker.dispatchEvent(new Event('error'));
  await speaker.suspend();
  await expect.poll(now).toEqual(['running', '']);
  await leadTo(speaker, headset);
  await expect.poll(now).toEqual(['running', headset]);
  await speaker.close();
  for (const track of microphone.getTracks()) track.stop();
});
