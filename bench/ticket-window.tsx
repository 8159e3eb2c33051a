/** A whole window with a project of 1,000 tickets, which somebody else changes, too. */
import type { ProjectRecord, TicketStatus } from '#backend/records/project.ts';
import { mount } from '#bench/mount.ts';
import { createRpc } from '#realtime/rpc.ts';
import { features } from '#src/features.ts';
import { connect, reauth } from '#src/lib/backend/link.ts';
import { signedInBridge } from '#src/testing/signed-in-bridge.ts';
import { setFeatures } from '#src/workspace/features.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace } from '#src/workspace/place.ts';
import { Workspace } from '#src/workspace/workspace.tsx';
import '#storybook/src/styles.css';

declare global {
  /** How long the page's own thread has worked by now, in milliseconds; `scripts/bench.mjs` brings it. */
  var readWork: () => Promise<number>;
}

const TICKETS = 1_000;

export const wait = (ms: number) => new Promise((done) => setTimeout(done, ms));

export async function until(isSo: () => unknown) {
  while (!isSo()) await wait(20);
}

/** `statuses` are those of the tickets, in turns. */
export async function openTicketWindow(statuses: readonly TicketStatus[]) {
  const [ann, bob] = await globalThis.openBackend(['ann', 'bob']);
  const rpc = createRpc({ baseUrl: bob?.address });
  const { serverId } = await rpc.servers.create({ name: 'Lamps' });
  const { groupId } = await rpc.projects.create({ serverId, name: 'Benches', purpose: 'Light' });
  /** As that other person knows them. */
  const known: ProjectRecord[] = [];
  for (let index = 0; index < TICKETS; index++) {
    const title = `Mend the lamp of bench ${index}`;
    const ticket = { recordKey: title, version: 0, title, detail: 'It flickers.' };
    const status = statuses[index % statuses.length] ?? 'open';
    known.push(await rpc.projects.save({ groupId, ...ticket, status }));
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

  return {
    container,
    groupId,
    async show(channelId: string, row: string) {
      openPlace({ room: serverId, channelId });
      await until(() => container.querySelectorAll(row).length === TICKETS);
      // Nobody acts at once.
      await wait(1_000);
    },

    /** The other person moves another one each time. */
    async changeNext() {
      const ticket = known.shift() as ProjectRecord;
      const { key: recordKey, version, title, detail } = ticket;
      const status = ticket.status === 'in_progress' ? 'done' : 'in_progress';
      known.push(await rpc.projects.save({ groupId, recordKey, version, title, detail, status }));
    },
  };
}
