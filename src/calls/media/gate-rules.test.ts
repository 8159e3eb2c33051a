/*
 * Feeds the gate's rules with blocks of a chosen level on a clock of its own, so no audio device
 * or real time is involved. The clock moves on by one block per pass, and holding a key takes
 * effect at the time reached so far.
 */
import { expect, test } from 'vitest';
import { BLOCK, createGateRules, FLOOR_DB, type GateOrders } from '#src/calls/media/gate-rules.ts';
import type { GateConfig } from '#src/calls/media/types.ts';

const RATE = 48_000;
/**
 * 1024 samples at 48,000 a second last about 21.3 ms.
 */
const BLOCK_MS = (BLOCK / RATE) * 1_000;

/** A gate to which sound of a level is played for a while; answers what it did with the last block. */
function openGate(config: Partial<GateConfig> = {}, noise = -60) {
  const orders: GateOrders = {
    config: { mode: 'voice', auto: true, threshold: -50, releaseDelay: 200, ...config },
    talk: false,
    mute: false,
  };
  const rules = createGateRules(RATE, orders, noise);
  let now = 0;
  function play(level: number, ms = BLOCK_MS) {
    let last = {
      block: new Float32Array(),
      report: { level: 0, open: false, threshold: 0, noise },
    };
    for (const end = now + ms; now < end; now += BLOCK_MS) {
      // Samples of one constant value have that value as their effective loudness, so -30 dB
      // becomes about 0.0316 and is measured as -30 again.
      const block = new Float32Array(BLOCK).fill(level === FLOOR_DB ? 0 : 10 ** (level / 20));
      last = { report: rules.pass(block, now), block };
    }
    return last;
  }
  const hold = (held: Partial<GateOrders>) => rules.order(Object.assign(orders, held), now);
  return { play, hold, isOpen: (level: number, ms?: number) => play(level, ms).report.open };
}

test('the gate opens for a voice, and closes 300 ms after it', () => {
  const { play, isOpen } = openGate();
  expect(isOpen(-60)).toBe(false);
  expect(isOpen(-30)).toBe(true);
  // The last loud block began at about 21 ms, so the gate holds until 321. This stretch ends with
  // the block at 299; the next one passes 321.
  expect(isOpen(-60, 270)).toBe(true);
  expect(isOpen(-60, 60)).toBe(false);
  // It glides, or it would click.
  const { block } = play(-30);
  const steps = block.slice(1).map((sample, index) => Math.abs(sample - (block[index] ?? 0)));
  expect(Math.max(...steps)).toBeLessThan(0.001);
  expect(block[0]).toBeLessThan(0.001);
  expect(block.at(-1)).toBeCloseTo(10 ** (-30 / 20));
});

test('the threshold follows the noise of the room', () => {
  const { play } = openGate();
  expect(play(FLOOR_DB, 500).report).toMatchObject({ level: -100, threshold: -70 });
  // A fan starts: at first it is taken for a voice, then for the room.
  expect(play(-45).report.open).toBe(true);
  // The threshold starts at -40, so -45 counts as noise. Over some 1,400 blocks the estimate
  // creeps from -50 to about -45.3.
  const { report } = openGate({}, -50).play(-45, 30_000);
  expect(report.open).toBe(false);
  expect(report.noise).toBeCloseTo(-45, 0);
  expect(openGate({ auto: false, threshold: -20 }).isOpen(-30)).toBe(false);
});

test('with push to talk only the key opens it', () => {
  const { hold, isOpen } = openGate({ mode: 'push-to-talk' });
  expect(isOpen(-10)).toBe(false);
  hold({ talk: true });
  expect(isOpen(-60)).toBe(true);
  hold({ mute: true });
  expect(isOpen(-10)).toBe(false);
  hold({ mute: false });
  expect(isOpen(-10)).toBe(true);
  hold({ talk: false });
  // The key's release leaves 200 ms: the last block here starts after 149, and the following
  // stretch runs beyond 200.
  expect(isOpen(-10, 150)).toBe(true);
  expect(isOpen(-10, 100)).toBe(false);
});
