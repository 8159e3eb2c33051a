let last: Promise<unknown> = Promise.resolve();

/** What bots do on the page and what the person takes back of it, one after the other. */
export function inTurn<Result>(run: () => Promise<Result>): Promise<Result> {
  const result = last.then(run);
  last = result.catch(() => {});
  return result;
}
