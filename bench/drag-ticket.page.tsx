/** A card dragged over 1,000 tickets, in the whole window, while others move two a second. */
import { type Figure, median } from '#bench/figure.ts';
import { firePointer, onTime, painted } from '#bench/frames.ts';
import { openTicketWindow, wait } from '#bench/ticket-window.tsx';
import { CARDS } from '#src/workspace/place-store.ts';

const STATUSES = ['open', 'in_progress', 'blocked', 'done'] as const;
const RUNS = 5;
const FRAMES = 300;

/** Over all of the board that is in sight, and up and down in each column. */
const pointAt = (frame: number) => ({
  x: 780 + 440 * Math.sin(frame / 20),
  y: 440 + 250 * Math.cos(frame / 20),
});
/** Two a second. */
const isMove = (frame: number) => frame % 30 === 15;

/** How much of a frame's time the page works, whatever else the machine does. */
async function workOf(frames: number, run: () => Promise<number>) {
  const before = await globalThis.readWork();
  const smooth = await run();
  const after = await globalThis.readWork();
  return { smooth, work: (after - before) / frames };
}

export default async function dragTicket(): Promise<Figure[]> {
  const { container, show, changeNext } = await openTicketWindow(STATUSES);
  await show(CARDS, '[data-card]');

  async function drag() {
    const card = [...container.querySelectorAll('[data-card]')][3];
    const { x = 0, y = 0 } = card?.getBoundingClientRect() ?? {};
    firePointer(card, 'pointerdown', { x: x + 20, y: y + 20 });
    const changes: Promise<unknown>[] = [];
    const smooth = await onTime(FRAMES, (frame) => {
      firePointer(document, 'pointermove', pointAt(frame));
      if (isMove(frame)) changes.push(changeNext());
    });
    // Back to where it was.
    document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    await Promise.all(changes);
    return smooth;
  }

  /** The same page as plain HTML: one card follows the pointer, and two a second change their column. */
  async function dragPlain() {
    const plain = document.createElement('div');
    plain.style.cssText = container.style.cssText;
    plain.innerHTML = container.innerHTML;
    container.remove();
    document.body.append(plain);
    await painted();
    const cards = [...plain.querySelectorAll<HTMLElement>('[data-card]')];
    const lists = [...new Set(cards.map((card) => card.parentElement))];
    const dragged = cards[3];
    if (!dragged) throw new Error('No card');
    dragged.style.cssText =
      'position: fixed; inset: 0 auto auto 0; width: 276px; will-change: translate';
    plain.append(dragged);
    await wait(500);
    const measured = await workOf(FRAMES, () =>
      onTime(FRAMES, (frame) => {
        const { x, y } = pointAt(frame);
        dragged.style.translate = `${x}px ${y}px`;
        const card = isMove(frame) && cards[frame];
        if (card) lists.find((list) => list !== card.parentElement)?.prepend(card);
      }),
    );
    plain.remove();
    document.body.append(container);
    await wait(500);
    return measured;
  }

  const ours: Awaited<ReturnType<typeof workOf>>[] = [];
  const bare: typeof ours = [];
  // In turns, so that a busy moment of the machine strikes both.
  for (let run = 0; run < RUNS; run++) {
    ours.push(await workOf(FRAMES, drag));
    bare.push(await dragPlain());
  }
  const smooth = (runs: typeof ours) => runs.map((run) => run.smooth);
  const work = (runs: typeof ours) => median(runs.map((run) => run.work));
  return [
    {
      name: `frames of 100 on time, a card dragged among 1,000, ${RUNS} runs`,
      unit: 'count',
      ours: median(smooth(ours)),
      bare: median(smooth(bare)),
      asked: 'at least 95',
    },
    {
      name: 'in the worst run',
      unit: 'count',
      ours: Math.min(...smooth(ours)),
      bare: Math.min(...smooth(bare)),
    },
    { name: 'what the page works for each frame', unit: 'ms', ours: work(ours), bare: work(bare) },
  ];
}
