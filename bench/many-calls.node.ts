/*
 * Measures what sending a message costs while a bot in the same workshop works through a flood of
 * tool calls. Two workshops with their own backend and fake model service are opened, one with
 * 1,000 calls and one with none, and `compare` sends to them in turns. The busy one starts another
 * flood from within `send` once no message is unfinished.
 */
import { startBackend } from '#backend/local/start-backend.ts';
import { GOOD_KEY, startFakeModelService } from '#backend/local/testing/fake-model-service.ts';
import { compare, type Figure } from '#bench/figure.ts';
import { createRpc } from '#realtime/rpc.ts';

const SENDS = 200;
const CALLS = 1_000;

/** A workshop with a bot whose model calls so many tools in each of its answers. */
async function openWorkshop(calls: number) {
  const service = await startFakeModelService();
  const modelService = { address: service.address, patienceMs: 10_000 };
  const backend = await startBackend({ test: true, mail: () => {}, modelService });
  const { tables } = backend;
  const [ann, ben] = ['ann', 'ben'].map((name) =>
    createRpc({ baseUrl: backend.newPerson(name).address }),
  );
  // Taking items out of an array may give undefined to the type checker, so this narrows both
  // clients.
  if (!ann || !ben) throw new Error('Nobody is there');
  await ann.keys.set({ provider: 'anthropic', key: GOOD_KEY });
  const channelId = tables.channels.find(({ name }) => name === 'workshop')?._id ?? '';
  const read = { use: 'read', input: { path: 'a' } };
  const write = { use: 'write', input: { path: 'a', text: 'A line of a file\n'.repeat(200) } };
  return {
    async send() {
      // With no calls this branch is skipped, and the idle workshop just sends. Otherwise the
      // service must be told its answer before the message that asks for it: one write of 3,400
      // characters and 1,000 reads, 1,001 blocks in all.
      if (calls && !tables.messages.unfinished.size) {
        service.tell({ blocks: [write, ...Array<typeof read>(calls).fill(read)] });
        await ann.messages.send({ channelId, text: '@pip read it' });
      }
      await ben.messages.send({ channelId, text: 'One more' });
    },
    async close() {
      await backend.close();
      service.close();
    },
  };
}

export default async function benchManyCalls(): Promise<Figure[]> {
  const [busy, idle] = [await openWorkshop(CALLS), await openWorkshop(0)];
  const sent = await compare(SENDS, busy.send, idle.send);
  await Promise.all([busy.close(), idle.close()]);
  return [{ name: 'send while a model calls 1,000 tools, beside none', unit: 'ms', ...sent }];
}
