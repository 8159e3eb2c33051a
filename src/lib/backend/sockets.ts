import type { Release } from '#common/releases.ts';
import type { Clock } from '#realtime/clock.ts';
import type { OpenSocket } from '#realtime/kept-socket.ts';
import type { Surroundings } from '#realtime/surroundings.ts';

/** What a socket for one surface needs of the page's link. */
export type Sockets = {
  openSocket: OpenSocket;
  socketUrl: (path: string) => string;
  clock: Clock;
  surroundings: Surroundings;
  /** An open connection still is the former account's. */
  onAccountChange: (run: () => void) => Release;
};
