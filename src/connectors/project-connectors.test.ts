/*
 * Checks against a local backend that simultaneous additions don't overwrite each other, though
 * each one saves the whole list. It joins projectConnectors to editLists as the settings page
 * does, with a read that forces the collision.
 */
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { editLists } from '#src/connectors/edit-lists.ts';
import { linkOf, projectConnectors } from '#src/connectors/project-connectors.ts';

test('connectors that people add at the same moment all stay', async () => {
  const backend = await newBackend();
  const { rpc } = backend.join('ann');
  const { serverId } = await rpc.servers.create({ name: 'Rowing' });
  const { id: environmentId } = await rpc.environments.create({ serverId, name: 'Boats' });
  const list = async () => (await rpc.connectors.list({ environmentId })).connectors;
  const names = ['Tides', 'Notes', 'Tracker'];
  let reads = 0;
  const lists = {
    async read() {
      const connectors = (await list()).map(linkOf);
      reads++;
      // Holds each read back until three have been made, so all three edits start from the same
      // empty list. Reads after a refused save pass at once, because the count has been reached.
      await expect.poll(() => reads).toBeGreaterThanOrEqual(names.length);
      return { connectors };
    },
    save: (change: object) => rpc.environments.update({ id: environmentId, ...change }),
  };
  const add = (name: string) =>
    projectConnectors({
      environmentId,
      items: [],
      refresh: list,
      edit: (change) => editLists(lists, change),
    }).onAdd({ name, url: `https://${name}.invalid/mcp` });

  await Promise.all(names.map(add));
  // Which save wins is open, so both sides are sorted before they are compared.
  expect((await list()).map(({ name }) => name).sort()).toEqual(names.sort());
});
