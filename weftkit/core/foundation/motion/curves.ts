/** What around a sheet follows how far it shows, each from 0 to 1. */
import { clamp } from '#weftkit/core/foundation/number/numbers.ts';

/** How strongly the page behind is dimmed: not at all up to the snap point `undimmedIndex`. */
export function dimAmount(extent: number, snapExtents: readonly number[], undimmedIndex = -1) {
  return between(extent, snapExtents[undimmedIndex] ?? 0, snapExtents[undimmedIndex + 1] ?? 0);
}

/** How much of the largest snap point it shows. */
export const progressAmount = (extent: number, snapExtents: readonly number[]) => {
  const largest = snapExtents.at(-1) ?? 0;
  return largest > 0 ? clamp(extent / largest, 0, 1) : 0;
};

/** How far it has gone from the snap point before the largest to the largest. */
export function expandAmount(extent: number, snapExtents: readonly number[]) {
  const [lower, largest] = [snapExtents.at(-2) ?? 0, snapExtents.at(-1) ?? 0];
  if (largest <= lower) return extent >= largest ? 1 : 0;
  return between(extent, lower, largest);
}

function between(extent: number, lower: number, upper: number) {
  if (upper <= lower) return extent > lower ? 1 : 0;
  return clamp((extent - lower) / (upper - lower), 0, 1);
}
