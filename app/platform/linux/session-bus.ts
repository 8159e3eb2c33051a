/** The desktop's message bus, over which Linux offers its tray, key store and settings. */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Message, MessageBus } from '@particle/dbus-next';
import type { Release } from '#src/lib/releases.ts';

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
    bus.on('connect', () => resolve(true));
    // A bus that goes away later takes the tray with it, not the program.
    bus.on('error', () => resolve(false));
  });
  if (!connected) return;

  const call: SessionBus['call'] = async (to, member, signature = '', ...body) => {
    const reply = await bus.call(new dbus.Message({ ...to, member, signature, body }));
    return reply?.body ?? [];
  };

  return {
    dbus,
    bus,
    call,
    onSignal(from, member, hear) {
      const rule = `type='signal',interface='${from.interface}',member='${member}',path='${from.path}'`;
      const listen = (message: Message) => {
        if (
          message.interface === from.interface &&
          message.member === member &&
          message.path === from.path
        ) {
          hear(...message.body);
        }
      };
      bus.on('message', listen);
      call(BUS, 'AddMatch', 's', rule).catch(() => {});
      return () => {
        bus.off('message', listen);
      };
    },
  };
}
