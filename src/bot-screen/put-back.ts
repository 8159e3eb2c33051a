/** What the person takes back now: they want it, so nobody asks them again. */
import type { PlannedStep } from '#weftkit/core/page/agent/agent-types.ts';

let refs: ReadonlySet<string> = new Set();

export const isPutBack = ({ ref, action }: PlannedStep) =>
  refs.has(ref) && /^set[A-Z]/.test(action);

export async function puttingBack<Result>(
  controls: Iterable<{ readonly ref: string }>,
  run: () => Promise<Result>,
): Promise<Result> {
  refs = new Set([...controls].map(({ ref }) => ref));
  try {
    return await run();
  } finally {
    refs = new Set();
  }
}
