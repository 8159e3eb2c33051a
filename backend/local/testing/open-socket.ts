import { once } from 'node:events';
import { WebSocket } from 'ws';

/** A socket to the backend that keeps what it was sent. Fails where the backend refuses it. */
export async function openSocket<Sent>(address: string, path: string) {
  const socket = new WebSocket(address.replace('http:', 'ws:') + path);
  const frames: unknown[] = [];
  socket.on('message', (data) => frames.push(JSON.parse(String(data))));
  await once(socket, 'open');
  return { socket, frames, send: (frame: Sent) => socket.send(JSON.stringify(frame)) };
}
