/** Lets changes of one thing wait for each other. What fails holds up nobody behind it. */
export function createTurns() {
  let last: Promise<unknown> = Promise.resolve();

  return function inTurn<Result>(change: () => Promise<Result>): Promise<Result> {
    const result = last.then(change);
    last = result.catch(() => {});
    return result;
  };
}

/** The same for many things, each by its key. */
export function createTurnsByKey() {
  const lasts = new Map<string, Promise<unknown>>();

  return function inTurn<Result>(key: string, change: () => Promise<Result>): Promise<Result> {
    const result = (lasts.get(key) ?? Promise.resolve()).then(change);
    const last = result
      .catch(() => {})
      .then(() => {
        // Nobody has come behind it.
        if (lasts.get(key) === last) lasts.delete(key);
      });
    lasts.set(key, last);
    return result;
  };
}
