/** How fast a pointer moves, in pixels per millisecond, from its last few positions. */
import { clamp } from '#weftkit/core/foundation/number/numbers.ts';

type Sample = { readonly time: number; readonly position: number };

export function createVelocityTracker({
  /** How far back, in milliseconds, samples still tell of the movement now. */
  horizon = 70,
  /** A pointer that told nothing for longer has stopped. */
  staleAfter = 40,
  maxSpeed = 8,
  capacity = 20,
} = {}) {
  let samples: Sample[] = [];

  return {
    add(time: number, position: number) {
      const newest = samples.at(-1);
      if (newest && time <= newest.time) return;
      samples.push({ time, position });
      if (samples.length > capacity) samples.shift();
    },

    velocity(now: number): number {
      const newest = samples.at(-1);
      if (!newest || now - newest.time > staleAfter) return 0;
      // Counted from the newest, so that the curve's slope at 0 is the speed now.
      const recent = samples
        .filter(({ time }) => newest.time - time <= horizon)
        .map(({ time, position }) => ({
          time: time - newest.time,
          position: position - newest.position,
        }));
      const curve = recent.length > 3 ? slopeOfCurve(recent) : undefined;
      // Through a fast way and a late last step, the curve bends back where the pointer never went.
      const bendsBack = curve !== undefined && curve * slopeOfLine(recent.slice(-2)) < 0;
      const speed = bendsBack ? slopeOfLine(recent) : (curve ?? slopeOfLine(recent));
      return clamp(speed, -maxSpeed, maxSpeed);
    },

    reset() {
      samples = [];
    },
  };
}

function slopeOfLine(samples: readonly Sample[]) {
  const count = samples.length;
  const meanTime = sum(samples, ({ time }) => time) / count;
  const meanPosition = sum(samples, ({ position }) => position) / count;
  const variance = sum(samples, ({ time }) => (time - meanTime) ** 2);
  const covariance = sum(samples, (s) => (s.time - meanTime) * (s.position - meanPosition));
  return variance && covariance / variance;
}

/** The slope at time 0 of the parabola that fits best; nothing where the samples tell of none. */
function slopeOfCurve(samples: readonly Sample[]): number | undefined {
  const t = (power: number) => sum(samples, ({ time }) => time ** power);
  const x = (power: number) => sum(samples, ({ time, position }) => position * time ** power);
  const [t0, t1, t2, t3, t4] = [t(0), t(1), t(2), t(3), t(4)];
  const [x0, x1, x2] = [x(0), x(1), x(2)];
  const whole = determinant([t0, t1, t2], [t1, t2, t3], [t2, t3, t4]);
  if (Math.abs(whole) < 1e-9) return undefined;
  return determinant([t0, x0, t2], [t1, x1, t3], [t2, x2, t4]) / whole;
}

type Row = readonly [number, number, number];

const determinant = ([a, b, c]: Row, [d, e, f]: Row, [g, h, i]: Row) =>
  a * (e * i - f * h) - b * (d * i - f * g) + c * (d * h - e * g);

const sum = (samples: readonly Sample[], of: (sample: Sample) => number) =>
  samples.reduce((total, sample) => total + of(sample), 0);
