/** Decides block by block whether the microphone is heard. It runs where the sound is made. */
import type { GateConfig } from '#src/calls/media/types.ts';

export const BLOCK = 1024;
/** The lowest level measured and told, in dB. */
export const FLOOR_DB = -100;

/** The gate stays open this long after the person was last loud enough. */
const HANG_MS = 300;
/** The automatic threshold lies this far above the noise of the room. */
const AUTO_MARGIN_DB = 10;
const LOWEST_AUTO_DB = -70;
const RAMP_S = 0.01;

/** What the page has set, and which keys are held. */
export type GateOrders = { config: GateConfig; talk: boolean; mute: boolean };

/** What the gate tells of each block; `noise` is that of the room, all in dB. */
export type GateReport = { level: number; open: boolean; threshold: number; noise: number };

export function createGateRules(sampleRate: number, orders: GateOrders, noise: number) {
  let { config, talk, mute } = orders;
  let releaseUntil = 0;
  let hangUntil = 0;
  let gain = 0;
  const step = 1 / (sampleRate * RAMP_S);

  const threshold = () =>
    config.auto ? Math.max(noise + AUTO_MARGIN_DB, LOWEST_AUTO_DB) : config.threshold;

  function isOpen(level: number, now: number) {
    if (mute) return false;
    if (config.mode === 'push-to-talk') return talk || now < releaseUntil;
    if (level > threshold()) hangUntil = now + HANG_MS;
    return now < hangUntil;
  }

  return {
    /** Takes what has changed, at a time in ms. */
    order(next: GateOrders, now: number) {
      if (talk && !next.talk) releaseUntil = now + next.config.releaseDelay;
      ({ config, talk, mute } = next);
    },

    /** Passes a block, changing it in place. */
    pass(block: Float32Array, now: number): GateReport {
      const level = levelOf(block);
      // It falls fast, rises slowly, and hardly moves while somebody speaks.
      const pace = level < noise ? 0.2 : level < threshold() ? 0.002 : 0.0001;
      noise += (level - noise) * pace;
      const open = isOpen(level, now);
      const target = open ? 1 : 0;
      for (let index = 0; index < block.length; index++) {
        gain += Math.max(-step, Math.min(step, target - gain));
        block[index] = (block[index] ?? 0) * gain;
      }
      return { level, open, threshold: threshold(), noise };
    },
  };
}

/** How loud a piece of sound is, in dB. */
export function levelOf(block: Float32Array): number {
  let sum = 0;
  for (const sample of block) sum += sample * sample;
  return Math.max(FLOOR_DB, 10 * Math.log10(sum / block.length || 1e-20));
}
