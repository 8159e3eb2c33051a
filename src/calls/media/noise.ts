/** Takes fans, typing and chatter out of the microphone. */
import { loadRnnoise, RnnoiseWorkletNode } from '@sapphi-red/web-noise-suppressor';
import plain from '@sapphi-red/web-noise-suppressor/rnnoise.wasm?url';
import simd from '@sapphi-red/web-noise-suppressor/rnnoise_simd.wasm?url';
import worklet from '@sapphi-red/web-noise-suppressor/rnnoiseWorklet.js?url';
import { onceIn } from '#src/calls/media/mic-contexts.ts';
import type { AudioMiddleware } from '#src/calls/media/types.ts';

const RATE = 48_000;

/** Once for the page. */
let model: Promise<ArrayBuffer> | undefined;

function load() {
  model ??= loadRnnoise({ url: plain, simdUrl: simd }).catch((failure) => {
    // The next call tries again.
    model = undefined;
    throw failure;
  });
  return model;
}

export const noiseMiddleware: AudioMiddleware = onceIn(async (context) => {
  const { sampleRate, audioWorklet } = context;
  if (sampleRate !== RATE) throw new Error(`RNNoise needs 48 kHz, not ${sampleRate} Hz`);
  const [wasmBinary] = await Promise.all([load(), audioWorklet.addModule(worklet)]);
  const node = new RnnoiseWorkletNode(context, { maxChannels: 1, wasmBinary });
  // Of a stereo microphone it would take one half, and leave it half as loud.
  node.channelCount = 1;
  node.channelCountMode = 'explicit';
  return node;
});
