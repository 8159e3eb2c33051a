/** The first instance of a user-data folder, and what later ones tell it. */
import { mkdirSync, rmSync, statSync } from 'node:fs';
import { createServer } from 'node:net';
import { text } from 'node:stream/consumers';
import { handOver, instanceAddress } from '#scripts/instance.mjs';
import type { Release } from '#src/lib/releases.ts';

/** Nothing when another instance holds the folder; that one then knows our command line. */
export async function claimInstance(
  folder: string,
  commandLine: readonly string[],
  secondStart: (commandLine: readonly string[]) => void,
): Promise<Release | undefined> {
  mkdirSync(folder, { recursive: true });
  const address = instanceAddress(folder);

  const server = createServer({ allowHalfOpen: true }, async (socket) => {
    socket.on('error', () => {});
    const words = await text(socket).catch(() => '');
    socket.end('heard');
    // Whoever only looks whether somebody is here says nothing.
    if (words) secondStart(JSON.parse(words));
  });
  const listen = () =>
    new Promise<boolean>((resolve, reject) => {
      const refused = (error: NodeJS.ErrnoException) =>
        error.code === 'EADDRINUSE' ? resolve(false) : reject(error);
      server.once('error', refused);
      server.listen(address, () => {
        server.off('error', refused);
        resolve(true);
      });
    });

  while (!(await listen())) {
    const left = inode(address);
    if (await handOver(address, commandLine)) return;
    // Nobody answers there any more. Another start may have noticed too, and begun already.
    if (left !== undefined && left === inode(address)) rmSync(address, { force: true });
  }
  return () => {
    server.close();
  };
}

const inode = (path: string) => statSync(path, { throwIfNoEntry: false })?.ino;
