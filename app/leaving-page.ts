/**
 * What a page hears as "pagehide" when its window closes for good.
 *
 * The browser lets requests outlive their page, but not the program. So the end waits a moment for those
 * that are handed over here.
 */
export type PageLeaving = Event & { waitUntil?(work: Promise<unknown>): void };

/** Tells the page; it travels there as text. */
export async function leavePage(patienceMs: number) {
  const works: Promise<unknown>[] = [];
  const leaving: PageLeaving = Object.assign(new Event('pagehide'), {
    waitUntil: (work: Promise<unknown>) => works.push(work),
  });
  dispatchEvent(leaving);
  await Promise.race([
    Promise.allSettled(works),
    new Promise((resolve) => setTimeout(resolve, patienceMs)),
  ]);
}
