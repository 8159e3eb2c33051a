/*
 * Checks that the failures a test can order from the backend look to a client as they would in
 * earnest. Each test starts a backend of its own and joins it as one person, so no ordered failure
 * reaches the next test. Calls and sockets go over real connections to its address, while the
 * message count is read straight from the tables, which shows what was stored whatever the client
 * was told.
 */
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { openSocket } from '#backend/local/testing/open-socket.ts';
import type { SyncRequest } from '#realtime/sync-protocol.ts';

test('answers go wrong as told', async () => {
  const backend = await newBackend();
  const { rpc } = backend.join('ann');
  const channelId = backend.channel('general');
  const count = () => backend.tables.messages.in(channelId).length;
  const before = count();
  const send = (text: string) => rpc.messages.send({ channelId, text });

  backend.misbehave({ to: 'messages.send', how: 'drop', every: 2 });
  await send('1');
  await expect(send('2')).rejects.toThrow(TypeError);
  await send('3');
  // With `every: 2`, sends 1 and 3 are answered and 2 fails, yet all three are stored: a drop
  // loses the answer, not the work.
  expect(count()).toBe(before + 3);
  backend.behave();

  const busy = { status: 503, code: 'BUSY', message: 'Too much to do.' };
  backend.misbehave({ to: 'messages.send', how: busy, times: 1 });
  await expect(send('4')).rejects.toMatchObject(busy);
  // Unlike a drop, a given error comes instead of the work, so the count stays at three more.
  expect(count()).toBe(before + 3);

  backend.misbehave({ to: 'messages.send', how: 'hold' });
  let answered = false;
  const held = send('5').finally(() => {
    answered = true;
  });
  await expect.poll(count).toBe(before + 4);
  // This full round trip gives the held answer time to arrive, should it not be held after all.
  await rpc.users.current();
  expect(answered).toBe(false);
  backend.behave();
  await held;
});

test('lines break as told', async () => {
  const backend = await newBackend();
  const { rpc, address } = backend.join('ann');
  const listen: SyncRequest = { type: 'listen', topics: ['presence:online'], id: 1 };
  const open = async () => {
    const line = await openSocket<SyncRequest>(address, '/sync');
    line.send(listen);
    await expect.poll(() => line.frames).toHaveLength(1);
    return line;
  };

  const silent = await open();
  backend.silenceLines('sync');
  const sound = await open();
  silent.send(listen);
  await rpc.presence.heartbeat({ session: 's', idle: false });
  // The second frame proves that the heartbeat was sent out; only then does the silent line's
  // single frame mean anything.
  await expect.poll(() => sound.frames).toHaveLength(2);
  expect(silent.frames).toHaveLength(1);
  expect(silent.socket.readyState).toBe(silent.socket.OPEN);

  backend.closeLines();
  await expect.poll(() => sound.socket.readyState).toBe(sound.socket.CLOSED);
});

test('a connection that was forgotten is refused, while its stream stays open', async () => {
  const backend = await newBackend();
  const { address } = backend.join('ann');
  // This resolves once the headers are there; the unread body keeps the stream open until it is
  // cancelled at the end.
  const stream = await fetch(`${address}/live?connectionId=c`);
  const ask = async () => {
    const body = JSON.stringify({ connectionId: 'c', operations: [] });
    return (await fetch(`${address}/live`, { method: 'POST', body })).json();
  };

  expect(await ask()).toMatchObject({ accepted: true });
  backend.forgetLive();
  expect(await ask()).toMatchObject({ error: { code: 'CONNECTION_NOT_FOUND' } });
  await stream.body?.cancel();
});

test('after coming back it counts anew, under another epoch', async () => {
  const backend = await newBackend();
  const { rpc, address } = backend.join('ann');
  const channelId = backend.channel('general');
  const watch = async (after?: number) => {
    const line = await openSocket<SyncRequest>(address, '/sync');
    line.send({ type: 'watch', groups: [`channel:${channelId}`], id: 1, after });
    await expect.poll(() => line.frames).toHaveLength(1);
    return line.frames[0] as { epoch: string; seq: number; changes: unknown[]; more?: boolean };
  };
  const first = await watch();
  await rpc.messages.send({ channelId, text: 'While you were away' });
  expect((await watch(first.seq)).changes).toMatchObject([
    { table: 'messages', doc: { text: 'While you were away' } },
  ]);

  await backend.goDown();
  await expect(rpc.users.current()).rejects.toThrow(TypeError);
  // It listens on the port it had before, so the address from joining still holds.
  await backend.comeBack();

  const second = await watch(first.seq);
  // A place from the earlier epoch can't be continued from: no changes come, only the sign that
  // there is more.
  expect(second).toMatchObject({ more: true, changes: [] });
  expect(second.epoch).not.toBe(first.epoch);
  expect(second.seq).toBeLessThan(first.seq);
});
