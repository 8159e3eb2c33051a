import type { Clock } from '#realtime/clock.ts';

/** Runs a request that is given up when it takes too long, or when the caller's `own` signal fires. */
export async function inTime<Value>(
  clock: Clock,
  ms: number,
  run: (signal: AbortSignal) => Promise<Value>,
  own?: AbortSignal | null,
): Promise<Value> {
  const late = new AbortController();
  const release = clock.after(ms, () =>
    late.abort(new DOMException('No answer in time', 'TimeoutError')),
  );
  try {
    return await run(own ? AbortSignal.any([own, late.signal]) : late.signal);
  } finally {
    release();
  }
}
