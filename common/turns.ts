/** Lets changes of one thing wait for each other. What fails holds up nobody behind it. */
export function createTurns() {
  let last: Promise<unknown> = Promise.resolve();

  return function inTurn<Result>(change: () => Promise<Result>): Promise<Result> {
    const result = last.then(change);
    last = result.catch(() => {});
    return result;
  };
}
