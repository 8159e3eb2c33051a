import { onTestFinished } from 'vitest';
import { WebSocket as NodeSocket } from 'ws';
import { systemClock, wait } from '#realtime/clock.ts';
import { fetchEventSource } from '#realtime/event-source.ts';
import { createFakeSurroundings } from '#realtime/testing/fake-surroundings.ts';
import { createLink, type Platform } from '#src/lib/backend/create-link.ts';
import { signedInBridge } from '#src/testing/signed-in-bridge.ts';

/**
 * A page's link in Node.js, to a backend that knows the person by the address. It ends with the test.
 */
export function openPage(address: string, platform: Partial<Platform> = {}) {
  const asked: string[] = [];
  const refused: string[] = [];
  const pending = new Set<Promise<unknown>>();
  let streams = 0;
  const surroundings = createFakeSurroundings();
  const openSource = fetchEventSource();
  const link = createLink({
    async fetch(url, options) {
      const { pathname } = new URL(url);
      asked.push(pathname);
      const whole = fetch(url, options).then(async (response) => {
        if (!response.ok) refused.push(pathname);
        return new Response(await response.arrayBuffer(), response);
      });
      pending.add(whole);
      return whole.finally(() => pending.delete(whole));
    },
    openSource(url) {
      streams++;
      return openSource(url);
    },
    openSocket,
    clock: systemClock,
    surroundings,
    syncFlag: () => true,
    log: () => {},
    ...platform,
  });
  onTestFinished(link.close);
  link.connect(address, signedInBridge);

  return {
    ...link,
    surroundings,
    streams: () => streams,
    /** How often a procedure was called so far. */
    asked: (name: string) => asked.filter((path) => path.endsWith(`/rpc/${name}`)).length,

    /** What the backend said no to, each as the path of its address. */
    refused,

    busy: () => pending.size > 0,

    /** Resolves when every request so far has its answer. */
    answered: () => Promise.allSettled(pending),

    /** Sends a message under one key until there is an answer. */
    async deliver(channelId: string, text: string) {
      for (;;) {
        try {
          return await link.rpc.messages.send({ channelId, text, key: text });
        } catch {
          await wait(link.sockets.clock, 500);
        }
      }
    },

    /** Shows a channel, and gives the texts that stand there. */
    watchTexts(channelId: string) {
      const query = link.live.query('messages.list', { channelId, limit: 1000 });
      onTestFinished(query.subscribe(() => {}));
      onTestFinished(link.sync.watchChannel(channelId));
      return () => query.getSnapshot().data?.messages.map(({ text }) => text) ?? [];
    },
  };
}

export type TestPage = ReturnType<typeof openPage>;

function openSocket(address: string): WebSocket {
  const socket = new NodeSocket(address);
  // Without a listener the process would end. The link hears of it by the socket's close.
  socket.on('error', () => {});
  return socket as unknown as WebSocket;
}
