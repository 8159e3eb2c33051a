import { WebSocket as NodeSocket } from 'ws';
import { systemClock } from '#realtime/clock.ts';
import { fetchEventSource } from '#realtime/event-source.ts';
import { createFakeSurroundings } from '#realtime/testing/fake-surroundings.ts';
import type { AccountBridge } from '#src/lib/backend/account.ts';
import { createLink, type Platform } from '#src/lib/backend/create-link.ts';

/** The page's link to a backend that knows the person by its address, without window or shell. */
export function openPage(address: string, platform: Partial<Platform> = {}) {
  const asked: string[] = [];
  const surroundings = createFakeSurroundings();
  const link = createLink({
    fetch(address, options) {
      asked.push(new URL(address).pathname);
      return fetch(address, options);
    },
    openSource: fetchEventSource(),
    openSocket,
    clock: systemClock,
    surroundings,
    syncFlag: () => true,
    ...platform,
  });
  link.connect(address, signedInBridge);

  return {
    ...link,
    surroundings,
    /** How often a procedure was called so far. */
    asked: (name: string) => asked.filter((path) => path.endsWith(`/rpc/${name}`)).length,
  };
}

function openSocket(address: string): WebSocket {
  const socket = new NodeSocket(address);
  // Without a listener the process would end; the link hears of it by the socket's close.
  socket.on('error', () => {});
  return socket as unknown as WebSocket;
}

const no = () => Promise.reject(new Error('offline'));

/** As a shell that holds a token. */
export const signedInBridge: AccountBridge = {
  signedIn: async () => true,
  signIn: no,
  signInWith: no,
  sendResetCode: no,
  resetWithEmailCode: no,
  guest: no,
  signOut: no,
};
