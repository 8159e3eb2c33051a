import type { WebSocket } from 'ws';
import type { Line } from '#backend/local/lines/open-lines.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Account } from '#backend/local/storage/rows.ts';

/** A socket somebody has opened. `surface` is what follows its path. */
export type Visitor = { socket: WebSocket; me: Account; session: string; surface: string };

/** Keeps a socket in the list of open lines, and answers how to send JSON over it. */
export function hold<Frame>(
  { lines }: Backend,
  kind: Line['kind'],
  { socket, session }: Visitor,
): (frame: Frame) => void {
  let silent = false;
  const forget = lines.add({
    kind,
    session,
    close(code) {
      if (code === undefined) return socket.terminate();
      // Until the other end has agreed, nothing that it sends counts.
      socket.removeAllListeners('message');
      socket.close(code);
    },
    silence: () => {
      silent = true;
      // Unread, a wish to end the connection isn't granted either.
      socket.pause();
    },
  });
  socket.on('close', forget);
  return (frame) => {
    if (!silent) socket.send(JSON.stringify(frame));
  };
}
