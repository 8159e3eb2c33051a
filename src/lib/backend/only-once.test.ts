/*
 * Plays a browser that sends each request twice at the same moment to a local backend, and counts
 * the servers that come of it.
 */
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { createRpc, type Fetch } from '#realtime/rpc.ts';
import { onlyOnce } from '#src/lib/backend/only-once.ts';

test('what a browser sends a second time by itself is done once, and answered alike', async () => {
  const backend = await newBackend();
  const { address } = backend.join('ann');
  const answers: string[] = [];
  const twice: Fetch = async (to, options) => {
    const [first, second] = await Promise.all([fetch(to, options), fetch(to, options)]);
    answers.push(await second.text());
    return first;
  };
  // The mark is set before the doubling, so both copies carry the same one. Wrapped the other way
  // round, each copy would get its own.
  const rpc = createRpc({ baseUrl: address, fetch: onlyOnce(twice) });
  const before = backend.tables.servers.size;
  const { serverId } = await rpc.servers.create({ name: 'Rowing' });
  expect(answers[0]).toContain(serverId);
  expect(backend.tables.servers.size).toBe(before + 1);
  // Asked for anew, it is another one.
  await rpc.servers.create({ name: 'Rowing' });
  expect(backend.tables.servers.size).toBe(before + 2);
});
