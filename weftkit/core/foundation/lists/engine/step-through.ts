import { moveIndex } from '#weftkit/core/foundation/focus/collection.ts';
import type { ListboxEntry } from '#weftkit/core/foundation/lists/engine/list-data.ts';
import type { ListStep } from '#weftkit/core/foundation/lists/engine/listbox-types.ts';

/** The key of the option that a step leads to. Only single steps go round the ends. */
export function stepThrough(
  entries: readonly ListboxEntry[],
  highlighted: string | null,
  step: ListStep,
  { loop, skipDisabled }: { readonly loop: boolean; readonly skipDisabled: boolean },
): string | undefined {
  const stops = skipDisabled ? entries.filter((entry) => !entry.disabled) : entries;
  const isHighlighted = (entry: ListboxEntry) => entry.key === highlighted;
  const wraps = loop && (step === 1 || step === -1);
  const from = (index: number) => stops[moveIndex(index, step, stops.length, wraps)]?.key;

  const at = stops.findIndex(isHighlighted);
  if (at >= 0 || typeof step === 'string') return from(at);
  const passed = entries.findIndex(isHighlighted);
  if (passed < 0) return step > 0 ? stops[0]?.key : stops.at(-1)?.key;
  // A disabled item stands between two stops: the step begins at the one behind it.
  const before = entries.slice(0, passed).filter((entry) => !entry.disabled).length;
  return from(step > 0 ? before - 1 : before);
}
