/** A window with a project of 1,000 tickets, while hundreds of them change at once. */
import type { ProjectRecord } from '#backend/records/project.ts';
import { type Figure, median } from '#bench/figure.ts';
import { openTicketWindow, wait } from '#bench/ticket-window.tsx';
import { changeTogether } from '#src/projects/changes/change-together.ts';
import { getProject } from '#src/projects/use-project.ts';
import { moveIn } from '#src/projects/where/place-in-project.ts';
import { choose } from '#src/projects/where/where.ts';

const CHANGED = 300;
const ROUNDS = 10;

/** How long the window answers nobody at most, until what is under way has shown. */
async function watchGaps(act: () => Promise<unknown>) {
  const { port1, port2 } = new MessageChannel();
  let last = performance.now();
  const gaps: number[] = [];
  port1.onmessage = () => {
    const now = performance.now();
    gaps.push(now - last);
    last = now;
    port2.postMessage(undefined);
  };
  port2.postMessage(undefined);
  await act();
  // What the backend tells of it comes a moment later.
  await wait(1_000);
  port1.close();
  const busy = gaps.filter((gap) => gap > 5).reduce((sum, gap) => sum + gap, 0);
  // On a quick machine they are too many to be given at once.
  return { longest: gaps.reduce((most, gap) => Math.max(most, gap), 0), busy };
}

async function openTickets() {
  const opened = await openTicketWindow(['open']);
  const { groupId, show } = opened;
  moveIn(groupId, (where) => choose(where, 'tickets'));
  await show(groupId, '[data-ticket]');
  return { ...opened, tickets: () => getProject(groupId).tickets() };
}

export default async function manyTickets(): Promise<Figure[]> {
  const { changeNext, groupId, tickets } = await openTickets();
  const seen = (ticket: ProjectRecord) => ({ groupId, ticket });

  const others: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    others.push((await watchGaps(changeNext)).longest);
  }

  const picked = tickets()
    .slice(500, 500 + CHANGED)
    .map(seen);
  const many = await watchGaps(() => changeTogether(picked, { status: 'done' }));
  return [
    { name: 'a window held up by a change of somebody else', unit: 'ms', ours: median(others) },
    {
      name: `the longest time it is while ${CHANGED} change at once`,
      unit: 'ms',
      ours: many.longest,
      asked: 'less than 100',
    },
    { name: 'all such times together', unit: 'ms', ours: many.busy },
  ];
}
