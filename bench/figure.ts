/** One measured thing, beside the same work done without ours. */
export type Figure = {
  name: string;
  ours: number;
  /** What the bare browser, framework or library needs for the same; absent where nothing compares. */
  bare?: number;
  /** What it has to be on a quiet machine. */
  asked?: string;
  unit: 'ms' | 'µs' | 'MB' | 'renders' | 'count';
};

export type Bench = () => Promise<Figure[]> | Figure[];

export function median(values: number[]): number {
  const sorted = [...values].sort((a, b) => a - b);
  const middle = sorted.length >> 1;
  const upper = sorted[middle];
  if (upper === undefined) throw new Error('No values to take a median of');
  return sorted.length % 2 ? upper : (upper + (sorted[middle - 1] ?? upper)) / 2;
}

/**
 * Runs both in turns, so that a busy moment of the machine strikes both, and gives their medians
 * in milliseconds. The first round warms up and doesn't count.
 */
export async function compare(
  rounds: number,
  ours: () => unknown,
  bare: () => unknown,
): Promise<{ ours: number; bare: number }> {
  const times = { ours: [] as number[], bare: [] as number[] };
  for (let round = 0; round <= rounds; round++) {
    for (const [name, run] of [
      ['ours', ours],
      ['bare', bare],
    ] as const) {
      const begun = performance.now();
      await run();
      if (round) times[name].push(performance.now() - begun);
    }
  }
  return { ours: median(times.ours), bare: median(times.bare) };
}

/** The median time in milliseconds of what each preparation gives, which takes no part in it. */
export async function timePrepared(
  rounds: number,
  prepare: () => (() => unknown) | Promise<() => unknown>,
): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < rounds; round++) {
    const run = await prepare();
    const begun = performance.now();
    run();
    times.push(performance.now() - begun);
  }
  return median(times);
}
