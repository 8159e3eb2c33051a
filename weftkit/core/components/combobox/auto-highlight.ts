/** Keeps the highlight of a combobox where a person would look for it. */
import type {
  ComboboxOptions,
  ComboboxState,
} from '#weftkit/core/components/combobox/combobox-state.ts';
import { onceAfterBind } from '#weftkit/core/foundation/kernel/after-bind.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import type { ListboxEngine } from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import { isSelectAll } from '#weftkit/core/foundation/lists/engine/option-id.ts';

/** What may leave the highlight without its option, or with a better one beside it. */
const CAUSES = ['items', 'mounts', 'query', 'settled'];

export function createAutoHighlight(
  context: PrimitiveContext<ComboboxOptions, ComboboxState>,
  {
    listbox,
    isSelected,
    query,
  }: {
    readonly listbox: ListboxEngine;
    isSelected(key: string, value: unknown): boolean;
    /** What is searched for. */
    query(): string;
  },
) {
  const { store, options } = context;
  /** The option that was highlighted here, until the person moves on. */
  let placed: string | null | undefined;
  let isPlacing = false;

  /** The best option now; null for none, and nothing where that is for the person to decide. */
  function target(): string | null | undefined {
    const { autoHighlight } = options();
    if (!autoHighlight) return undefined;
    const entries = listbox
      .entries()
      .filter((entry) => !isSelectAll(entry.key) && !listbox.disabled(entry));
    const first = (entries.find(({ pinned }) => !pinned) ?? entries[0])?.key;
    if (query().trim()) return first;
    const chosen = entries.find(({ key, value, pinned }) => !pinned && isSelected(key, value))?.key;
    if (autoHighlight === 'always') return chosen ?? first ?? null;
    return autoHighlight === 'selected' ? chosen : undefined;
  }

  /** With `fresh`, the best option is sought anew, wherever the person was. */
  function settle(fresh = true) {
    const { open, highlighted } = store.get();
    if (!open) return;
    const isThere =
      highlighted !== null && listbox.entries().some(({ key }) => key === highlighted);
    const best = target();
    const moves = best !== undefined && (fresh || !isThere || highlighted === placed);
    const next = moves ? best : isThere ? highlighted : null;
    if (next === highlighted) return;
    isPlacing = true;
    listbox.highlight(next, { focus: false });
    isPlacing = false;
    placed = next;
  }

  const settleSoon = onceAfterBind(() => settle(false));
  store.subscribe((_liveOnly, _delivered, changed) => {
    if (changed.includes('highlighted') && !isPlacing) placed = undefined;
    if (CAUSES.some((key) => changed.includes(key))) settleSoon();
  });
  let { autoHighlight: last } = options();
  context.onOptions(({ autoHighlight }) => {
    if (autoHighlight !== last) settleSoon();
    last = autoHighlight;
  });

  return { target, settle };
}
