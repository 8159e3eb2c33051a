import { rpc } from '#src/lib/backend/link.ts';
import { makeOnce } from '#src/lib/backend/make-once.ts';
import { onceMore } from '#src/lib/backend/once-more.ts';
import { warmServer } from '#src/servers/warm-server.ts';
import { openPlace } from '#src/workspace/open-place.ts';

/** The server's own screen has asked for the same by then. */
const KEEP_MS = 3_000;

/** Opens a server that the person has just made or joined, with its first screen loaded, to write there. */
export async function enterServer(serverId: string) {
  const release = await warmServer(serverId);
  openPlace({ room: serverId }, { write: true });
  setTimeout(release, KEEP_MS);
}

/** Makes a server, once, though the answer may get lost, and gives its id. */
export const makeServer = (name: string): Promise<string> =>
  onceMore(() =>
    makeOnce(['server', name], {
      make: async () => (await rpc.servers.create({ name })).serverId,
      list: async () => (await rpc.servers.list()).map((server) => ({ ...server, id: server._id })),
      find: (server) => (server.name === name ? server._id : undefined),
    }),
  );
