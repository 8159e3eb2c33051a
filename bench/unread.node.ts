/*
 * Times a send while 50 other people are connected, with 100,000 unread messages and with none.
 * Each case has a backend of its own, which is filled first, then gets its sockets, and is handed
 * back as a send and a close. The two sends are compared before both backends are closed.
 */
import { once } from 'node:events';
import { WebSocket } from 'ws';
import { startBackend } from '#backend/local/start-backend.ts';
import { compare, type Figure } from '#bench/figure.ts';
import { createRpc } from '#realtime/rpc.ts';
import type { SyncRequest } from '#realtime/sync-protocol.ts';

const MANY = 100_000;
const WINDOWS = 50;
const SENDS = 30;

/** Somebody who writes while others have their windows open, with so much unread. */
async function openWindows(unread: number) {
  const backend = await startBackend({ test: true, mail: () => {} });
  const channelId = backend.tables.channels.find(({ name }) => name === 'general')?._id ?? '';
  const ann = backend.newPerson('ann');
  const people = Array.from({ length: WINDOWS }, (_, index) => backend.newPerson(`reader${index}`));
  backend.writeMessages(channelId, ann.id, unread);
  for (const { address } of people) {
    const socket = new WebSocket(`${address.replace('http', 'ws')}/sync`);
    await once(socket, 'open');
    // Asks one after the other and waits for a message each time. The sockets are left open, so
    // the windows are still there when the sends are timed.
    for (const name of ['unread.list', 'unread.notices']) {
      const query: SyncRequest = { type: 'query', id: name, name, input: null, topics: [] };
      socket.send(JSON.stringify(query));
      await once(socket, 'message');
    }
  }
  const rpc = createRpc({ baseUrl: ann.address });
  return {
    send: () => rpc.messages.send({ channelId, text: 'One more' }),
    close: backend.close,
  };
}

/** What the backend of this machine takes to send while others have much to read. */
export default async function benchUnread(): Promise<Figure[]> {
  const none = await openWindows(0);
  const many = await openWindows(MANY);
  const sent = await compare(SENDS, many.send, none.send);
  await Promise.all([none.close(), many.close()]);
  return [{ name: 'send to 50 windows, 100,000 unread in each, beside none', unit: 'ms', ...sent }];
}
