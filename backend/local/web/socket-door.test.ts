/*
 * Sends 8 MiB, twice what the door takes, to a place that lets ann in and one that doesn't, then
 * checks that the backend still answers her.
 */
import { once } from 'node:events';
import { expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { newBackend } from '#backend/local/testing/new-backend.ts';

test('a frame that nobody can take ends its socket alone, also of somebody who is shut out', async () => {
  const { join } = await newBackend();
  const ann = join('ann');
  for (const path of ['/sync', '/cards/card:nowhere:1']) {
    const socket = new WebSocket(ann.address.replace('http:', 'ws:') + path);
    // At once: the other end closes it as soon as it has opened.
    socket.on('open', () => socket.send('x'.repeat(2 ** 23)));
    // An error event without a listener would throw.
    socket.on('error', () => {});
    await once(socket, 'close');
  }
  expect(await ann.rpc.users.current()).toMatchObject({ name: 'ann' });
});
