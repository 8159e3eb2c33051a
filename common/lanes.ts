/** Lets so many run at once. Whoever comes then begins as soon as one of them has ended. */
export function createLanes(count: number) {
  const waiting: (() => void)[] = [];
  let free = count;

  return async function inLane<Result>(run: () => Promise<Result>): Promise<Result> {
    if (free) free--;
    else await new Promise<void>((begin) => waiting.push(begin));
    try {
      return await run();
    } finally {
      const next = waiting.shift();
      if (next) next();
      else free++;
    }
  };
}
