/** The first instance of a user-data folder, and what later ones tell it. */
import { mkdirSync, rmSync, statSync } from 'node:fs';
import { createServer } from 'node:net';
import { handOver, instanceAddress } from '#scripts/instance.mjs';
import type { Release } from '#src/lib/releases.ts';

/** Nothing when another instance holds the folder; that one then knows our command line. */
export async function claimInstance(
  folder: string,
  commandLine: readonly string[],
  secondStart: (commandLine: readonly string[]) => void,
): Promise<Release | undefined> {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const address = instanceAddress(folder);

  const server = createServer({ allowHalfOpen: true }, (socket) => {
    let words = '';
    socket.setEncoding('utf8').on('data', (text) => {
      words += text;
    });
    socket.on('end', () => {
      socket.end('heard');
      const heard = parse(words);
      if (heard) secondStart(heard);
    });
    socket.on('error', () => {});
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

/** Nothing for words that were cut off, as of a start that was stopped in the middle. */
function parse(words: string): string[] | undefined {
  try {
    return JSON.parse(words);
  } catch {
    return undefined;
  }
}
