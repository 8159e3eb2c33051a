/** The network between programs and a backend, which can go away. */

import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { createServer, connect as reach, type Socket } from 'node:net';

export async function openWay(to: number) {
  const open = new Set<Socket>();
  let gone = false;
  const server = createServer((near) => {
    if (gone) return near.destroy();
    const far = reach(to, '127.0.0.1');
    for (const [one, other] of [
      [near, far],
      [far, near],
    ] as const) {
      open.add(one);
      one.pipe(other);
      // The other end hears of it as of a close.
      one.on('error', () => {});
      one.on('close', () => {
        open.delete(one);
        other.destroy();
      });
    }
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');

  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    /** Nothing gets through, and open connections break. */
    cut() {
      gone = true;
      for (const each of open) each.destroy();
    },
    /** Nothing gets through, and nobody is told. */
    silence() {
      for (const each of open) each.pause();
    },
    mend() {
      gone = false;
      for (const each of open) each.resume();
    },
    close() {
      for (const each of open) each.destroy();
      server.close();
    },
  };
}
