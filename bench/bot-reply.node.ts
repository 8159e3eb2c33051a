/*
 * Compares pairs of backends that differ in one respect, so that the difference shows its cost.
 * The first pair writes text into a reply that ten people watch, with long outputs above it in one
 * and empty outputs in the other. The second pair sends messages, while a bot runs a heavy command
 * in one and rests in the other. Each pair is closed when its comparison is over, so the first
 * doesn't burden the second.
 */
import { once } from 'node:events';
import { WebSocket } from 'ws';
import type { OpenReply } from '#backend/local/replies/open-reply.ts';
import { startBackend } from '#backend/local/start-backend.ts';
import { askBot } from '#backend/local/testing/ask-bot.ts';
import { compare, type Figure } from '#bench/figure.ts';
import { createRpc } from '#realtime/rpc.ts';
import type { SyncRequest } from '#realtime/sync-protocol.ts';

const READERS = 10;
const STEPS = 50;
const CHANGES = 100;
const SENDS = 500;
/**
 * 31 characters, 20 times over: 620 in each write.
 */
const TEXT = 'A sentence as bots write them. '.repeat(20);

/** A reply in the workshop, and somebody who writes there. */
async function openWorkshop() {
  const backend = await startBackend({ test: true, mail: () => {} });
  const channelId = backend.tables.channels.find(({ name }) => name === 'workshop')?._id ?? '';
  const rpc = createRpc({ baseUrl: backend.newPerson('ann').address });
  const { desk, end } = await askBot({ rpc }, channelId);
  return {
    backend,
    channelId,
    desk,
    send: () => rpc.messages.send({ channelId, text: 'One more' }),
    async close() {
      end();
      await backend.close();
    },
  };
}

/** A reply that is being written before ten people, with so much output in each of its steps. */
async function openReply(output: string) {
  const { backend, channelId, desk, close } = await openWorkshop();
  for (let index = 0; index < READERS; index++) {
    const { address } = backend.newPerson(`reader${index}`);
    const socket = new WebSocket(`${address.replace('http', 'ws')}/sync`);
    await once(socket, 'open');
    const watch: SyncRequest = { type: 'watch', id: 1, groups: [`channel:${channelId}`] };
    socket.send(JSON.stringify(watch));
    // Waits for a first message after the watch, so this reader has been answered before the next
    // one connects and before any step is added.
    await once(socket, 'message');
  }
  for (let index = 0; index < STEPS; index++) {
    desk.reply.add({ type: 'step', tool: 'exec', arg: 'seq 500', status: 'done', output });
  }
  // The place of an empty text below the steps. Each write replaces this one item, so the reply
  // doesn't grow from one measurement to the next.
  const index = desk.reply.add({ type: 'text', text: '' });
  return { write: () => write(desk.reply, index), close };
}

/** Until it is saved and on its way to everybody. */
async function write(reply: OpenReply, index: number) {
  reply.put(index, { type: 'text', text: TEXT });
  // Each await lets the promise callbacks that are already queued run. The measured time covers
  // the put and three such turns, not the arrival at the readers.
  for (let turn = 0; turn < 3; turn++) await undefined;
}

/** How long others wait for their messages while a bot makes more files than it may have. */
async function compareSending() {
  const [idle, busy] = [await openWorkshop(), await openWorkshop()];
  const command = 'for i in $(seq 1 99999); do echo $i > f$i; done';
  // Not awaited here, so the sends below run while the command does. It is awaited after them,
  // before its backend is closed.
  const working = busy.desk.use('exec', { command });
  const sent = await compare(SENDS, busy.send, idle.send);
  await working;
  await Promise.all([idle.close(), busy.close()]);
  return sent;
}

export default async function benchBotReply(): Promise<Figure[]> {
  const none = await openReply('');
  // 100 lines of 20 characters are 2,000 for each output, and 50 steps make 100,000 in the reply.
  const long = await openReply('A line of an output\n'.repeat(100));
  const written = await compare(CHANGES, long.write, none.write);
  await Promise.all([none.close(), long.close()]);
  const sent = await compareSending();
  return [
    { name: 'text before 10 readers, 50 outputs above, beside none', unit: 'ms', ...written },
    { name: 'send while a bot makes 100,000 files, beside none', unit: 'ms', ...sent },
  ];
}
