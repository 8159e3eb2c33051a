/** What a component that has a list tells and hears of the highlighted option. */
import type { ListboxEngine } from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import { optionId } from '#weftkit/core/foundation/lists/engine/option-id.ts';

/** The option, if the highlight may go there. */
export function highlightable(listbox: ListboxEngine, key: string | null) {
  const entry = listbox.find(key);
  return entry && !entry.pinned && !listbox.disabled(entry) ? entry : undefined;
}

/** Moves the highlight for whoever asked by code. Tells whether it went there. */
export function highlightFromCode(
  listbox: ListboxEngine,
  key: string | null,
  current: string | null,
) {
  if (key === current || (key !== null && !highlightable(listbox, key))) return false;
  listbox.highlight(key);
  return true;
}

/** What the owner of a list hears of it; rows that are no values are none. */
export function highlightedValue(listbox: ListboxEngine, key: string | null): unknown {
  const entry = listbox.find(key);
  return !entry || entry.pinned ? null : entry.value;
}

type Highlighted = {
  /** Absent where the list is always there. */
  readonly open?: boolean;
  readonly focusInList?: boolean;
  readonly highlighted: string | null;
};

/** The id of the highlighted option, while a field speaks for it. */
export function activeDescendant(
  listbox: ListboxEngine,
  id: string,
  { open = true, focusInList, highlighted }: Highlighted,
) {
  if (!open || focusInList || highlighted === null) return undefined;
  return listbox.element(highlighted)?.isConnected ? optionId(id, highlighted) : undefined;
}
