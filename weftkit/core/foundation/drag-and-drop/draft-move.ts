/**
 * An item on its way: it shows where it would land, and only its drop asks the owner. What others
 * change meanwhile is taken in around it.
 */
import {
  type Lists,
  listOf,
  placeKey,
  sameLists,
} from '#weftkit/core/foundation/drag-and-drop/arrangement.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { settleDraft } from '#weftkit/core/foundation/kernel/draft.ts';
import { storeKey } from '#weftkit/core/foundation/kernel/store-key.ts';

export type MoveDraft = {
  readonly key: string;
  /** The list that it stands in for its owner. */
  readonly from: string;
  readonly lists: Lists;
  /** Whether a pointer drags it, or the keyboard moves it. */
  readonly pointer: boolean;
};

export type MoveDetails = GivenDetails & {
  readonly key: string;
  readonly from: string;
  readonly to: string;
  readonly index: number;
};

export type DraftMoveOptions<State> = {
  /** The state key of the owner's lists. */
  readonly key: keyof State & string;
  /** That of the item on its way. */
  readonly draft: keyof State & string;
  /** False refuses the move. */
  readonly set: (lists: Lists, details: MoveDetails) => boolean;
  /** Whether a list takes an item from another one. */
  readonly accepts?: (key: string, list: string) => boolean;
  readonly disabled?: (key: string) => boolean;
};

export function createDraftMove<State extends object>(
  { store }: Pick<PrimitiveContext<never, State>, 'store'>,
  options: DraftMoveOptions<State>,
) {
  const value = storeKey<Lists, State>(store, options.key);
  const draft = storeKey<MoveDraft, State>(store, options.draft);
  const committed = () => value.get() ?? {};
  let moved = false;
  let dropped = false;
  let known = committed();

  const accepts = (key: string, to: string) => options.accepts?.(key, to) ?? true;

  store.subscribe(() => {
    const next = committed();
    if (next === known) return;
    known = next;
    const held = draft.get();
    if (held && !dropped) draft.set(rebase(held, next));
  });

  /** The draft upon what somebody else made of the lists; nothing where it has no place any more. */
  function rebase(held: MoveDraft, next: Lists): MoveDraft | null {
    const { key } = held;
    const from = listOf(next, key);
    const list = listOf(held.lists, key);
    if (from === undefined || list === undefined) return null;
    if (!moved) return { ...held, from, lists: next };
    const target = next[list];
    if (!target || (list !== from && !accepts(key, list))) return null;
    const keys = held.lists[list] ?? [];
    const index = keys.slice(0, keys.indexOf(key)).filter((one) => target.includes(one)).length;
    const lists = placeKey(next, key, list, index);
    return from === held.from && sameLists(lists, held.lists) ? held : { ...held, from, lists };
  }

  function detailsOf(lists: Lists, key: string, from: string, given: GivenDetails): MoveDetails {
    const to = listOf(lists, key) ?? from;
    return { ...given, key, from, to, index: lists[to]?.indexOf(key) ?? 0 };
  }

  return {
    committed,
    draft: draft.get,
    draftOf: draft.of,
    /** What to show. */
    lists: (state: State) => draft.of(state)?.lists ?? value.of(state) ?? {},

    grab(key: string, pointer = false) {
      const lists = committed();
      const from = listOf(lists, key);
      if (draft.get() || from === undefined || options.disabled?.(key)) return false;
      moved = false;
      dropped = false;
      draft.set({ key, from, lists, pointer });
      return true;
    },

    /** Tells whether the item stands elsewhere now. */
    moveTo(to: string, index: number) {
      const held = draft.get();
      if (!held || dropped) return false;
      const { key, lists } = held;
      if (to !== listOf(lists, key) && !accepts(key, to)) return false;
      const next = placeKey(lists, key, to, index);
      if (sameLists(next, lists)) return false;
      moved = true;
      draft.set({ ...held, lists: next });
      return true;
    },

    /** Asks the owner to take the item as it stands. False where they refuse. */
    drop(given: GivenDetails) {
      const held = draft.get();
      if (!held || dropped) return false;
      const { key, from, lists } = held;
      if (sameLists(lists, committed())) {
        draft.set(null);
        return true;
      }
      // From here on, what the owner changes is the answer.
      dropped = true;
      settleDraft(store, options.key, () => {
        if (dropped && draft.get()?.key === key) draft.set(null);
      });
      if (options.set(lists, detailsOf(lists, key, from, given))) return true;
      draft.set(null);
      return false;
    },

    cancel() {
      if (!draft.get() || dropped) return false;
      draft.set(null);
      return true;
    },

    /** Moves an item at once, as a command does. Gives the lists that the owner agreed to. */
    move(key: string, to: string, index: number): Lists | undefined {
      const lists = committed();
      const from = listOf(lists, key);
      if (from === undefined || (to !== from && !accepts(key, to))) return undefined;
      const next = placeKey(lists, key, to, index);
      if (sameLists(next, lists)) return undefined;
      const details = detailsOf(next, key, from, { reason: 'imperative' });
      return options.set(next, details) ? next : undefined;
    },
  };
}
