/** For editors that keep their own history, since the platform's knows nothing of what they hold. */

export type UndoSettings = {
  /** How many steps back there are at most. */
  readonly limit?: number | undefined;
  /** Milliseconds within which an edit joins the one before it, if both are of one group. */
  readonly groupDelay?: number | undefined;
};

export type UndoStack<State> = ReturnType<typeof createUndoStack<State>>;

export function createUndoStack<State>(
  initial: State,
  settings: UndoSettings | (() => UndoSettings | undefined) = {},
) {
  let entries = [initial];
  let index = 0;
  /** The last edit, while the next one may join it. */
  let open: { readonly group: string; readonly time: number } | undefined;

  const step = (by: 1 | -1) => {
    open = undefined;
    if (!(index + by in entries)) return undefined;
    index += by;
    return entries[index];
  };

  return {
    /** Adds the state after an edit. What was undone before it is gone. */
    record(state: State, { group, time = Date.now() }: { group?: string; time?: number } = {}) {
      const given = typeof settings === 'function' ? settings() : settings;
      const { limit = 100, groupDelay = 500 } = given ?? {};
      const joins = group !== undefined && group === open?.group && time - open.time < groupDelay;
      entries = entries.slice(0, joins ? index : index + 1);
      entries.push(state);
      entries = entries.slice(-limit - 1);
      index = entries.length - 1;
      open = group === undefined ? undefined : { group, time };
    },
    /** The next edit begins a step of its own. */
    seal() {
      open = undefined;
    },
    /** The state to show now; nothing at the end of the history. */
    undo: () => step(-1),
    redo: () => step(1),
    canUndo: () => index > 0,
    canRedo: () => index < entries.length - 1,
    /** Rewrites the state that shows now. */
    amend(update: (state: State) => State) {
      entries = entries.with(index, update(entries[index] as State));
    },
    /** Rewrites what every step leads to. */
    map(update: (state: State) => State) {
      entries = entries.map(update);
    },
    reset(state: State) {
      entries = [state];
      index = 0;
      open = undefined;
    },
  };
}
