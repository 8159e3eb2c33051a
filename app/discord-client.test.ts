import { once } from 'node:events';
import { createServer, type Socket } from 'node:net';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { discordLogin } from '#app/discord-client.ts';
import { discordActivity } from '#app/discord-presence.ts';
import { testFolder } from '#app/testing/launch.ts';

/**
 * Bytes 0 to 3 hold the kind and 4 to 7 the length of the JSON in bytes, both little-endian. An
 * empty object makes 10 bytes in all, with a length of 2.
 */
function frame(kind: number, content: object) {
  const rest = Buffer.from(JSON.stringify(content));
  const head = Buffer.alloc(8);
  head.writeUInt32LE(kind, 0);
  head.writeUInt32LE(rest.length, 4);
  return Buffer.concat([head, rest]);
}

/**
 * Skips the head of eight bytes, and expects exactly one whole frame in the chunk.
 */
const contentOf = (bytes: Buffer) => JSON.parse(bytes.toString('utf8', 8));

/** A program that speaks as Discord does. */
async function startDiscord() {
  const folder = testFolder();
  vi.stubEnv('XDG_RUNTIME_DIR', folder);
  const server = createServer();
  // The client tries the numbers in order, so 0, 1 and 2 must fail before it gets here.
  server.listen(join(folder, 'discord-ipc-3'));
  onTestFinished(() => {
    vi.unstubAllEnvs();
    server.close();
  });
  await once(server, 'listening');

  return {
    /** Greets whoever comes next, and gives what hears them. */
    async greet() {
      const [socket]: Socket[] = await once(server, 'connection');
      if (!socket) throw new Error('Nobody came');
      const hear = async () => contentOf((await once(socket, 'data'))[0]);
      const hello = await hear();
      const ready = frame(1, { cmd: 'DISPATCH', evt: 'READY', nonce: null, data: { v: 1 } });
      // In two pieces, as a socket may bring it.
      socket.write(ready.subarray(0, 20));
      // The first piece holds the head and 12 bytes of JSON. The client must keep them until the
      // rest has come.
      setImmediate(() => socket.write(ready.subarray(20)));
      return { hello, hear, socket };
    },
  };
}

test('Discord hears the activity, refuses one, and is missed when it ends', async () => {
  const discord = await startDiscord();
  // Not awaited yet: the greeting waits for a connection and the login waits for the greeting, so
  // both have to run together.
  const greeted = discord.greet();
  const disconnected = vi.fn();
  const client = await discordLogin('1234')(disconnected);
  const { hello, hear, socket } = await greeted;
  expect(hello).toEqual({ v: 1, client_id: '1234' });

  const place = { kind: 'text', server: 'Birds', icon: 'https://x/i.png', since: 5 } as const;
  const shown = client.setActivity(discordActivity(place, undefined, 'https://b'));
  const { cmd, nonce, args } = await hear();
  expect(cmd).toBe('SET_ACTIVITY');
  expect(args.activity).toEqual({
    details: 'Chatting',
    state: 'in Birds',
    timestamps: { start: 5 },
    assets: { large_image: 'https://x/i.png', large_text: 'Birds' },
    buttons: [{ label: 'Get Plenora', url: 'https://b/download' }],
    instance: false,
  });
  socket.write(frame(1, { cmd, nonce, evt: null, data: {} }));
  await shown;

  const refused = client.setActivity(null);
  const cleared = await hear();
  expect(cleared.args.activity).toBeNull();
  socket.write(frame(1, { cmd, nonce: cleared.nonce, evt: 'ERROR', data: { message: 'No' } }));
  await expect(refused).rejects.toThrow('No');

  // Nothing answers this one. The end of the socket must reject it, or its caller would wait
  // forever.
  const unanswered = client.setActivity(null);
  socket.destroy();
  await expect(unanswered).rejects.toThrow('Discord has ended');
  expect(disconnected).toHaveBeenCalledOnce();
});

test('without Discord nobody is logged in', async () => {
  vi.stubEnv('XDG_RUNTIME_DIR', testFolder());
  onTestFinished(() => void vi.unstubAllEnvs());
  await expect(discordLogin('1234')(() => {})).rejects.toThrow("Discord isn't running");
});
