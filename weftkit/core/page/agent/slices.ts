/**
 * Work on the whole page, which has thousands of components.
 *
 * It's written as a generator that yields wherever it may pause, and runs at once, or in pieces so
 * short that whoever types meanwhile doesn't notice.
 */
export type Work<Result> = Generator<void, Result, void>;

// Half a frame: the other half is the page's own.
const PIECE_MS = 8;

export function atOnce<Result>(work: Work<Result>): Result {
  let step = work.next();
  while (!step.done) step = work.next();
  return step.value;
}

export async function inPieces<Result>(work: Work<Result>): Promise<Result> {
  let until = performance.now() + PIECE_MS;
  let step = work.next();
  while (!step.done) {
    if (performance.now() > until) {
      await nextTask();
      until = performance.now() + PIECE_MS;
    }
    step = work.next();
  }
  return step.value;
}

/** Lets input and painting go first. A timer would wait for seconds while the window is hidden. */
const nextTask = () =>
  new Promise<void>((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(undefined);
  });
