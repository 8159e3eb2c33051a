/** Held under a global symbol, so that several copies of the kit know each other's results. */
const OPEN_RESULT = Symbol.for('weftkit.open-result');

/** Marks the promise that opening a popup gives: it settles at the close, and nobody waits for it. */
export function markOpenResult<Result extends PromiseLike<unknown>>(result: Result): Result {
  return Object.assign(result, { [OPEN_RESULT]: true });
}

/** Whether a value is work that may still be going on, which the result of opening a popup isn't. */
export function isPromise(value: unknown): value is PromiseLike<unknown> {
  return (
    typeof value === 'object' &&
    value !== null &&
    'then' in value &&
    typeof value.then === 'function' &&
    !(OPEN_RESULT in value)
  );
}
