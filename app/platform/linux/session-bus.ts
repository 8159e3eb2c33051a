/** The desktop's message bus, over which Linux offers its tray, key store and settings. */
import { existsSync } from 'node:fs';
import { connect } from 'node:net';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { Message, MessageBus } from '@particle/dbus-next';
import { guarded } from '#app/guarded.ts';
import type { Release } from '#common/releases.ts';

/** Whoever hangs is treated as if they weren't there. */
const ANSWER_MS = 3_000;

type DBus = typeof import('@particle/dbus-next');

/** Who is called, where, and in which of its interfaces. */
export type Place = { destination: string; path: string; interface: string };

/** The bus itself, which also tells who comes and goes. */
export const BUS: Place = {
  destination: 'org.freedesktop.DBus',
  path: '/org/freedesktop/DBus',
  interface: 'org.freedesktop.DBus',
};

export type SessionBus = {
  dbus: DBus;
  bus: MessageBus;
  /** Gives the answer's values; rejects with the other side's words, also when nobody is there. */
  // biome-ignore lint/suspicious/noExplicitAny: what the other side answers has no type here
  call(to: Place, member: string, signature?: string, ...body: unknown[]): Promise<any[]>;
  onSignal(
    from: Omit<Place, 'destination'>,
    member: string,
    hear: (...body: unknown[]) => void,
  ): Release;
};

function usualAddress() {
  const { DBUS_SESSION_BUS_ADDRESS, XDG_RUNTIME_DIR = '' } = process.env;
  const path = join(XDG_RUNTIME_DIR, 'bus');
  return DBUS_SESSION_BUS_ADDRESS || (existsSync(path) ? `unix:path=${path}` : undefined);
}

/**
 * Chromium stands still on a bus that takes connections and says nothing, so nobody should meet one:
 * for us and all that we start there is none then.
 */
export async function leaveDeafBus(busAddress = usualAddress()) {
  const path = /^unix:path=([^,;]+)/.exec(busAddress ?? '')?.[1];
  if (!path) return;
  const answers = await new Promise<boolean>((resolve) => {
    const socket = connect(path, () => socket.write('\0AUTH\r\n'));
    socket.setTimeout(ANSWER_MS, () => resolve(false));
    socket.once('data', () => resolve(true));
    // Who refuses at once keeps nobody waiting.
    socket.once('close', () => resolve(true)).once('error', () => {});
    socket.once('data', () => socket.destroy()).once('timeout', () => socket.destroy());
  });
  if (answers) return;
  console.error(`[Plenora] the message bus at ${path} gives no answer, and is left alone`);
  process.env.DBUS_SESSION_BUS_ADDRESS = 'disabled:';
}

/** Nothing where no bus runs. */
export async function connectSessionBus(
  busAddress = usualAddress(),
): Promise<SessionBus | undefined> {
  if (!busAddress) return;

  const { default: dbus } = await import('@particle/dbus-next');
  let bus: MessageBus;
  try {
    bus = dbus.sessionBus({ busAddress });
  } catch {
    // Where people want no bus, they name one that there can't be, such as "disabled:".
    return;
  }
  const connected = await new Promise<boolean>((resolve) => {
    setTimeout(resolve, ANSWER_MS, false).unref();
    bus.on('connect', () => resolve(true));
    // A bus that goes away later takes the tray with it, not the program.
    bus.on('error', () => resolve(false));
  });
  if (!connected) {
    bus.disconnect();
    return;
  }

  // The tray and the badge may change at any time, and the library throws once the bus is gone.
  const send = bus.send.bind(bus);
  bus.send = (message) => {
    try {
      send(message);
    } catch {
      // Nobody is there to hear it.
    }
  };

  const call: SessionBus['call'] = async (to, member, signature = '', ...body) => {
    const reply = await Promise.race([
      bus.call(new dbus.Message({ ...to, member, signature, body })),
      wait(ANSWER_MS, undefined, { ref: false }).then(() => {
        throw new Error(`${to.destination} gives no answer`);
      }),
    ]);
    return reply?.body ?? [];
  };

  return {
    dbus,
    bus,
    call,
    onSignal(from, member, hear) {
      const rule = `type='signal',interface='${from.interface}',member='${member}',path='${from.path}'`;
      const listen = guarded((message: Message) => {
        if (
          message.interface === from.interface &&
          message.member === member &&
          message.path === from.path
        ) {
          hear(...message.body);
        }
      });
      bus.on('message', listen);
      call(BUS, 'AddMatch', 's', rule).catch(() => {});
      return () => {
        bus.off('message', listen);
      };
    },
  };
}
