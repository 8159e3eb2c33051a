/** A window with a project of 1,000 tickets, while hundreds of them change at once. */
import type { ProjectRecord } from '#backend/records/project.ts';
import { type Figure, median } from '#bench/figure.ts';
import { mount } from '#bench/mount.ts';
import { createRpc } from '#realtime/rpc.ts';
import { features } from '#src/features.ts';
import { connect, reauth } from '#src/lib/backend/link.ts';
import { changeTogether } from '#src/projects/changes/change-together.ts';
import { getProject } from '#src/projects/use-project.ts';
import { moveIn } from '#src/projects/where/place-in-project.ts';
import { choose } from '#src/projects/where/where.ts';
import { signedInBridge } from '#src/testing/signed-in-bridge.ts';
import { setFeatures } from '#src/workspace/features.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace } from '#src/workspace/place.ts';
import { Workspace } from '#src/workspace/workspace.tsx';
import '#storybook/src/styles.css';

const TICKETS = 1_000;
const CHANGED = 300;
const ROUNDS = 10;

const wait = (ms: number) => new Promise((done) => setTimeout(done, ms));

async function until(isSo: () => unknown) {
  while (!isSo()) await wait(20);
}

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
  const [ann, bob] = await globalThis.openBackend(['ann', 'bob']);
  const rpc = createRpc({ baseUrl: bob?.address });
  const { serverId } = await rpc.servers.create({ name: 'Lamps' });
  const { groupId } = await rpc.projects.create({ serverId, name: 'Benches', purpose: 'Light' });
  for (let index = 0; index < TICKETS; index++) {
    const title = `Mend the lamp of bench ${index}`;
    const ticket = { recordKey: title, version: 0, title, detail: 'It flickers.' };
    await rpc.projects.save({ groupId, ...ticket, status: 'open' });
  }
  const code = await rpc.invites.create({ serverId });
  await createRpc({ baseUrl: ann?.address }).invites.join({ code });
  location.hash = `/channels/${serverId}`;
  connect(ann?.address ?? '', signedInBridge);
  await reauth();
  setFeatures(features);
  const { container } = mount(<Workspace />);
  container.style.cssText = 'position: fixed; inset: 0';
  await until(() => getPlace().server);
  openPlace({ room: serverId, channelId: groupId });
  moveIn(groupId, (where) => choose(where, 'tickets'));
  await until(() => container.querySelectorAll('[data-ticket]').length === TICKETS);
  // Nobody acts at once.
  await wait(1_000);
  const tickets = () => getProject(groupId).tickets();
  return { rpc, groupId, tickets };
}

export default async function manyTickets(): Promise<Figure[]> {
  const { rpc, groupId, tickets } = await openTickets();
  const seen = (ticket: ProjectRecord) => ({ groupId, ticket });

  const others: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const { key: recordKey, version, title, detail } = tickets()[round * 7] as ProjectRecord;
    const change = { recordKey, version, title, detail, status: 'in_progress' } as const;
    others.push((await watchGaps(() => rpc.projects.save({ groupId, ...change }))).longest);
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
    },
    { name: 'all such times together', unit: 'ms', ours: many.busy },
  ];
}
