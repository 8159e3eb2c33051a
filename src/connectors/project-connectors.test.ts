import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { projectConnectors } from '#src/connectors/project-connectors.ts';

test('connectors that people add at the same moment all stay', async () => {
  const backend = await newBackend();
  const { rpc } = backend.join('ann');
  const { serverId } = await rpc.servers.create({ name: 'Rowing' });
  const { id: environmentId } = await rpc.environments.create({ serverId, name: 'Boats' });
  const list = async () => (await rpc.connectors.list({ environmentId })).connectors;
  const names = ['Tides', 'Notes', 'Tracker'];
  let reads = 0;
  const add = (name: string) =>
    projectConnectors({
      environmentId,
      items: [],
      refresh: list,
      async read() {
        const now = await list();
        reads++;
        await expect.poll(() => reads).toBeGreaterThanOrEqual(names.length);
        return now;
      },
      save: (change) => rpc.environments.update({ id: environmentId, ...change }),
    }).onAdd({ name, url: `https://${name}.invalid/mcp` });

  await Promise.all(names.map(add));
  expect((await list()).map(({ name }) => name).sort()).toEqual(names.sort());
});
