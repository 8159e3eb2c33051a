import { createReleases, type Release } from '#common/releases.ts';
import type { Clock } from '#realtime/clock.ts';
import type { Surroundings } from '#realtime/surroundings.ts';

export type OpenSocket = (address: string) => WebSocket;

type KeptSocketOptions = {
  openSocket: OpenSocket;
  address: () => string;
  /** How long to wait after so many failures in a row; nothing to give up. */
  retryMs?: (failures: number) => number | undefined;
  clock: Clock;
  surroundings: Surroundings;
  onOpen?: () => void;
  onText: (text: string) => void;
  onClose?: (event: CloseEvent | undefined) => void;
};

const CLEAN = 1000;

// Never gives up: most sockets carry what nobody can do without.
const usualRetryMs = (failures: number) => [1000, 2000, 5000, 15_000][failures - 1] ?? 30_000;

/** All that was sent before has arrived: the other side answered the wish to close. */
export const endedCleanly = (event: CloseEvent | undefined) =>
  event?.wasClean === true && event.code === CLEAN;

/**
 * A WebSocket that comes back after it closed, with ever longer waits.
 *
 * Only the newest socket is listened to. Whoever uses it says when a connection counts as good
 * (`settled`), since some open only to close again.
 */
export function keepSocket(options: KeptSocketOptions) {
  const { clock, surroundings, retryMs = usualRetryMs } = options;
  let socket: WebSocket | undefined;
  let failures = 0;
  let cancelRetry: Release | undefined;
  let wanted: ReturnType<typeof createReleases> | undefined;

  function connect() {
    cancelRetry?.();
    cancelRetry = undefined;
    const opened = options.openSocket(options.address());
    socket = opened;
    opened.onopen = () => {
      if (socket === opened) options.onOpen?.();
    };
    opened.onmessage = ({ data }) => {
      if (socket === opened && typeof data === 'string') options.onText(data);
    };
    opened.onclose = (event) => {
      if (socket !== opened) return;
      socket = undefined;
      options.onClose?.(event);
      failures++;
      const ms = wanted && !socket ? retryMs(failures) : undefined;
      if (ms !== undefined) cancelRetry = clock.after(ms, connect);
    };
  }

  /** Lets go of the present socket: what still comes from it is ignored. */
  function leave() {
    cancelRetry?.();
    cancelRetry = undefined;
    failures = 0;
    const former = socket;
    socket = undefined;
    if (former) options.onClose?.(undefined);
    former?.close();
  }

  const kept = {
    /** Opens it, unless it is open or waits to open again. */
    open() {
      if (wanted) return;
      wanted = createReleases();
      wanted.add(surroundings.on('online', kept.reopen));
      connect();
    },

    /** A new connection, without any wait. */
    reopen() {
      if (!wanted) return;
      leave();
      // Whoever heard that it closed may have no more need of it.
      if (wanted) connect();
    },

    close() {
      wanted?.release();
      wanted = undefined;
      leave();
    },

    /** Asks for a clean end. The close tells whether it was one, and whoever hears it closes. */
    end() {
      socket?.close(CLEAN);
    },

    isOpen: () => socket?.readyState === 1,

    /** Does nothing while it isn't open: after opening, everything is said anew. */
    send(frame: unknown) {
      if (kept.isOpen()) socket?.send(JSON.stringify(frame));
    },

    /** The connection is good: the waits begin afresh with the next failure. */
    settled() {
      failures = 0;
    },
  };
  return kept;
}
