/**
 * The Discord program of this machine, spoken to over its local socket.
 *
 * Each frame is a number for its kind, the length of the rest, and JSON.
 */
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { connect, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { z } from 'zod';
import type { DiscordActivity, DiscordLogin } from '#app/discord-presence.ts';

const KIND = { hello: 0, word: 1, end: 2, ping: 3, pong: 4 };
const HEAD_BYTES = 8;

const heardWord = z.object({
  evt: z.string().nullish(),
  nonce: z.string().nullish(),
  data: z.object({ message: z.string() }).optional().catch(undefined),
});

/** Discord takes the first of ten names that is free, and a packed one has a folder of its own. */
function addresses() {
  const names = Array.from({ length: 10 }, (_, number) => `discord-ipc-${number}`);
  if (process.platform === 'win32') return names.map((name) => `\\\\?\\pipe\\${name}`);
  const folder = process.env.XDG_RUNTIME_DIR || tmpdir();
  return ['', 'snap.discord', 'app/com.discordapp.Discord'].flatMap((place) =>
    names.map((name) => join(folder, place, name)),
  );
}

async function findDiscord() {
  for (const address of addresses()) {
    const socket = connect(address);
    try {
      await once(socket, 'connect');
      return socket;
    } catch {
      // Nobody is there.
    }
  }
  throw new Error("Discord isn't running");
}

function send(socket: Socket, kind: number, content: unknown) {
  const rest = Buffer.from(JSON.stringify(content));
  const head = Buffer.alloc(HEAD_BYTES);
  head.writeUInt32LE(kind, 0);
  head.writeUInt32LE(rest.length, 4);
  socket.write(Buffer.concat([head, rest]));
}

async function* framesOf(socket: Socket) {
  let bytes = Buffer.alloc(0);
  for await (const more of socket) {
    bytes = Buffer.concat([bytes, more]);
    while (bytes.length >= HEAD_BYTES) {
      const end = HEAD_BYTES + bytes.readUInt32LE(4);
      if (bytes.length < end) break;
      const content: unknown = JSON.parse(bytes.toString('utf8', HEAD_BYTES, end));
      yield { kind: bytes.readUInt32LE(0), content };
      bytes = bytes.subarray(end);
    }
  }
}

/** The activity under the names that Discord's socket knows. */
const onTheWire = (activity: DiscordActivity) => ({
  details: activity.details,
  details_url: activity.detailsUrl,
  state: activity.state,
  timestamps: { start: activity.startTimestamp },
  assets: activity.largeImageKey && {
    large_image: activity.largeImageKey,
    large_text: activity.largeImageText,
  },
  buttons: activity.buttons,
  instance: activity.instance,
});

/** Logs in under the app's own id at Discord. */
export const discordLogin =
  (clientId: string): DiscordLogin =>
  async (disconnected) => {
    const socket = await findDiscord();
    const waiting = new Map<string, { resolve(): void; reject(error: Error): void }>();

    /** Resolves with Discord's answer to what is said under that name. */
    const answer = (name: string) =>
      new Promise<void>((resolve, reject) => waiting.set(name, { resolve, reject }));

    function hear(content: unknown) {
      const { evt, nonce, data } = heardWord.parse(content);
      const name = nonce ?? evt ?? '';
      const asker = waiting.get(name);
      waiting.delete(name);
      if (evt === 'ERROR') asker?.reject(new Error(data?.message));
      else asker?.resolve();
    }

    async function listen() {
      try {
        for await (const { kind, content } of framesOf(socket)) {
          if (kind === KIND.end) break;
          if (kind === KIND.ping) send(socket, KIND.pong, content);
          if (kind === KIND.word) hear(content);
        }
      } catch {
        // It broke off, or says what nobody understands: an end like any other.
      }
      for (const { reject } of waiting.values()) reject(new Error('Discord has ended'));
    }

    const ready = answer('READY');
    const ended = listen();
    send(socket, KIND.hello, { v: 1, client_id: clientId });
    await ready;
    ended.then(disconnected);

    return {
      setActivity(activity) {
        const nonce = randomUUID();
        const args = { pid: process.pid, activity: activity && onTheWire(activity) };
        send(socket, KIND.word, { cmd: 'SET_ACTIVITY', args, nonce });
        return answer(nonce);
      },
    };
  };
